import { tr } from '../i18n/translations';
import type { PrivateLine } from '../model/lines';
import { model } from '../model/model';
import { sameNick } from '../model/nicknames';
import type { RoomState } from '../model/room_state';
import type { Table } from '../model/table';
import { platform } from '../platform/platform';
import { GeneralSetCtrl, type PrivatePolicy } from '../settings/general_set_ctrl';
import { plainLine } from '../text/functions';
import { type Data, integerOf, isMap, listOf, mapOf, textOf } from '../text/lenient';
import { tagValue, writeTag } from '../text/tags';
import { messageFileType } from './chat';
import { findDeleted, type MessageIdentity } from './deletion';
import { nameIdForNick } from './member_names';
import { memory } from './memory';
import { type MessageContent, readContent } from './message_content';
import { LocalNotificationService } from './notifications';
import { RecentKeys } from './recent_keys';
import { ask, isDone, type Outcome } from './requests';
import { type RoomScreen, roomScreen } from './room_screen';
import { connectedSession, type MessageHandlers, type RoomSession } from './room_session';
import { localRoomNameId } from './self';

// The server offers a message again until it was acknowledged, also over a new connection.
const shown = memory<RoomState, RecentKeys<number>>(() => new RecentKeys());
const announced = memory<RoomState, RecentKeys<number>>(() => new RecentKeys());
const read = memory<RoomSession, Set<number>>(() => new Set());

interface Person {
  readonly nameId: number;
  readonly nickname: string;
}

function personOf(value: unknown): Person {
  const { nameId, nickname } = mapOf(value);
  return { nameId: integerOf(nameId), nickname: textOf(nickname) };
}

/** A private message as the user sees it. */
interface PrivateMessage {
  /** The server's id, 0 without one. */
  readonly id: number;
  readonly clientId: string;
  readonly content: MessageContent;
  readonly from: Person;
  readonly fromMember: Data;
  /** Written by the user, here or on another device. */
  readonly isOwn: boolean;
  readonly isToUser: boolean;
  readonly peer: Person;
}

/** Reads a message; null for one without content, without a peer, or of the user to themselves. */
function readPrivateMessage(data: Data): PrivateMessage | null {
  const content = readContent(data);
  const [from, to, self] = [personOf(data.from), personOf(data.to), localRoomNameId()];
  // The nickname counts only where ids are missing: elsewhere somebody may bear the same.
  const isOwn = from.nameId > 0 ? from.nameId === self : sameNick(from.nickname, model.MyNickname);
  const { nameId, nickname } = isOwn ? to : from;
  const known = model.room.members.find(nameId)?.USnickname.trim() || nickname;
  const peer = { nameId, nickname: known || (nameId > 0 ? `#${nameId}` : '') };
  const isToUser = self > 0 && to.nameId === self;
  if (!content || peer.nickname === '' || (isOwn && isToUser)) return null;
  return {
    id: integerOf(data.id),
    clientId: textOf(data.clientMsgId),
    content,
    from,
    fromMember: mapOf(data.from),
    isOwn,
    isToUser,
    peer,
  };
}

/** Puts the message into its conversation, unless it is there already. */
function deliver(message: PrivateMessage, screen: RoomScreen): void {
  const { id, clientId, isOwn, isToUser, peer } = message;
  if (id > 0 && shown(model.room).isRepeated(id)) return;
  if (isOwn && clientId && screen.bindPrivateServerMessageId(clientId, id)) return;
  screen.appendPrivateLocal(lineOf(message));
  if (model.room.PrvOpenName === '') return;
  screen.UpdatePrivate();
  if (isToUser && sameNick(model.room.PrvOpenName, peer.nickname)) {
    void markPrivateConversationRead(peer.nickname);
  }
}

function lineOf({ id, content, from, fromMember, isOwn, peer }: PrivateMessage) {
  const { members } = model.room;
  const look = members.find(from.nameId) ?? members.find(peer.nameId);
  return {
    peerNickname: peer.nickname,
    senderName: isOwn ? model.MyNickname : from.nickname || peer.nickname,
    body: content.body,
    preview: previewOf(content),
    textColor: content.color,
    colorType: look?.UsColorTp || textOf(fromMember.type) || look?.UStype || '0',
    fileType: messageFileType(fromMember, look),
    icon: look?.USicon ?? '0',
    imageUrl: content.mediaUrl,
    tag: writeTag({ dm: id || undefined, ...content.tag }),
    entryType: content.entryType,
  };
}

function previewOf({ mediaLabel, body }: MessageContent): string {
  return mediaLabel || plainLine(body);
}

/** Tells the user of a message that they cannot see now. */
function announce({ id, content, from, peer }: PrivateMessage): void {
  if (id > 0 && announced(model.room).isRepeated(id)) return;
  const isOpen = sameNick(roomScreen()?.currentPrivatePeer() ?? '', peer.nickname);
  if (!GeneralSetCtrl.privateNotificationsEnabled() || (model.AppForeground && isOpen)) return;
  const payload = LocalNotificationService.payloadFor({
    type: 'dm',
    roomNo: model.room.RoomNo,
    peer: peer.nickname,
    peerIcon: model.room.members.find(peer.nameId)?.USicon ?? '0',
    fromNameId: from.nameId,
    dmId: id || undefined,
  });
  const body = previewOf(content) || tr('private_message');
  LocalNotificationService.NotiChat(`dm-${peer.nameId}`, peer.nickname, body, payload).catch(
    () => {}, // The message itself is in its conversation.
  );
}

/** Receives a message; its id when the server may forget it, else 0. */
function receive(data: Data): number {
  const message = readPrivateMessage(data);
  if (!message) return 0;
  const screen = roomScreen();
  if (screen) deliver(message, screen);
  if (!message.isToUser) return 0;
  announce(message);
  return screen ? message.id : 0;
}

function acknowledge(ids: readonly number[]): void {
  const received = ids.filter((id) => id > 0);
  if (received.length > 0) void ask((transport) => transport.dmAck(received));
}

export const privateMessageHandlers: MessageHandlers = {
  DM_MSG: (data) => acknowledge([receive(data)]),
  DM_PULL_OK: ({ messages }) => acknowledge(listOf(messages).filter(isMap).map(receive)),
  DM_CONTROL_EVENT(data) {
    const action = textOf(data.action);
    if (action !== 'delivered' && action !== 'read') return;
    const ids = listOf(data.ids)
      .map(integerOf)
      .filter((id) => id > 0);
    roomScreen()?.updatePrivateMessageStatuses(ids, action);
  },
};

const identityOf = ({ Pri_Tag, Pri_Msg, Pri_Name }: PrivateLine): MessageIdentity => ({
  id: tagValue(Pri_Tag, 'dm'),
  html: Pri_Msg,
  sender: Pri_Name,
});

/** Removes a private message that was taken back, on screen and from its conversation. */
export function removePrivateMessage(deleted: MessageIdentity): void {
  const remove = (lines: Table<PrivateLine>) => {
    const line = findDeleted(lines, deleted, identityOf);
    lines.removeWhere((other) => other === line);
    lines.repaint();
  };
  remove(model.room.openConversation);
  remove(model.room.privateLines);
  roomScreen()?.UpdatePrivate();
}

/** Asks for the messages that wait for the user. A screen that has just opened asks too. */
export async function pullPrivateMessages(limit = 50): Promise<void> {
  await ask((transport) => transport.dmPull(limit));
}

/** Tells the server who may write to the user privately. */
export async function syncPersonalPrivatePolicy(
  policy: PrivatePolicy = GeneralSetCtrl.current.pmPolicy,
): Promise<boolean> {
  const { RoomNo: roomNo } = model.room;
  if (roomNo === '') return false;
  return isDone((transport) =>
    transport.selfState({ roomNo, action: 'private_policy', value: policy }),
  );
}

/** Tells the peer that the messages of the conversation on screen were read. */
async function markPrivateConversationRead(peerNickname: string): Promise<void> {
  const session = connectedSession();
  const peerNameId = nameIdForNick(peerNickname);
  if (!session || peerNameId <= 0) return;
  const known = read(session);
  const ids = model.room.openConversation.rows
    .map((line) => integerOf(tagValue(line.Pri_Tag, 'dm')))
    .filter((id) => id > 0 && !known.has(id));
  if (ids.length === 0) return;
  const { RoomNo: roomNo } = model.room;
  const isTold = await isDone((transport) =>
    transport.dmControl({ action: 'read', peerNameId, roomNo, ids }),
  );
  if (isTold) for (const id of ids) known.add(id);
}

function tellPeer(action: 'open' | 'close', peerNickname: string): void {
  const peerNameId = nameIdForNick(peerNickname);
  if (peerNameId <= 0) return;
  const { RoomNo: roomNo } = model.room;
  void ask((transport) => transport.dmControl({ action, peerNameId, roomNo }));
}

interface OutgoingPrivateMessage {
  readonly toNameId: number;
  readonly text: string;
  readonly roomNo: string;
  /** What the local line is tagged with, so that the server's id can be bound to it. */
  readonly clientMsgId: string;
  readonly extra?: Data;
}

let lastClientTime = 0;

export const privateMessageOperations = {
  pullPrivateMessages,
  syncPersonalPrivatePolicy,
  markPrivateConversationRead,
  nameIdForNick,

  nextPrivateClientMsgId(): string {
    lastClientTime = Math.max(lastClientTime + 1, Math.floor(platform.clock.now() * 1000));
    return `dm-${integerOf(model.MyNameId)}-${lastClientTime}`;
  },

  /** A blank message is nothing to send. */
  async sendPrivateMessage(message: OutgoingPrivateMessage): Promise<Outcome> {
    const text = message.text.trim();
    if (message.toNameId <= 0) return { status: 'refused', reason: tr('user_not_available') };
    if (text === '') return { status: 'done', reply: {} };
    return ask((transport) => transport.dmSend({ ...message, text }));
  },

  notifyPrivateOpen: (peerNickname: string): void => tellPeer('open', peerNickname),
  notifyPrivateClose: (peerNickname: string): void => tellPeer('close', peerNickname),
};
