import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import type { Conversation, Peer } from '../../model/conversations';
import type { PrivateLine, PrivateMessageId } from '../../model/lines';
import type { Look } from '../../model/look';
import { model } from '../../model/model';
import { nameOrId } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { personalSettings } from '../../settings/personal_settings';
import { isJsonObject, type JsonObject, listOf, objectOf, textOf } from '../../text/lenient_json';
import { announceToScreenReader } from '../../ui/screen_reader';
import { alertUser } from '../alerts';
import { type Person, readPerson } from '../member_reader';
import { allowAlert } from '../members/alert_rate_limit';
import { isIgnored } from '../members/ignoring';
import { nameWithRole } from '../members/name_with_role';
import {
  isSamePeer,
  keyOfPeer,
  memberOf,
  memberWithSameId,
  peerOf,
  personOfPeer,
} from '../members/peers';
import { perOwner } from '../per_owner';
import { persistedStay } from '../persistence/persisted_stay';
import { RecentKeys } from '../recent_keys';
import { notifyServer, retryUntilReady, sendRequest } from '../requests';
import { isRoomScreenOpen } from '../room_screen';
import type { MessageHandlers } from '../room_session';
import { conversationAtNewestLine, conversationOnScreen } from '../visible_conversation';
import {
  clearConversationNotifications,
  conversationNotification,
} from './conversation_notifications';
import { conversations } from './conversations';
import { findDeletedLine, type MessageIdentity } from './deletion';
import { markDelivered } from './delivery';
import { distinguishNamesake } from './guest_identity';
import { type MessageContent, previewOf, readContent } from './message_content';
import { readMessageId } from './message_ids';
import { applyEcho } from './outbox';
import { fingerprintOf, removePrivateLines, wasReceived } from './private_lines';
import { writerLook } from './public_messages';
import { sendReadReceipt } from './read_receipts';

const PULL_LIMIT = 50;

const notifiedMessages = perOwner<RoomState, RecentKeys<string>>(() => new RecentKeys(2000));

/** A private message as this user receives it. */
interface IncomingMessage extends MessageContent {
  /** The id from the server, 0 if there is none. */
  readonly messageId: PrivateMessageId;
  /** The id from the sender's client. For messages from others, the sender's key is added to it. */
  readonly clientId: string;
  readonly from: Person;
  /** The sender's nickname, spelled as in the server's message. */
  readonly writtenSender: string;
  /** The sender's avatar, rank and similar marks. */
  readonly look: Look;
  /** Whether the user wrote the message, here or on another device. */
  readonly isOwn: boolean;
  readonly isToUser: boolean;
  readonly peer: Peer;
}

/**
 * Returns null for a message without content or peer, for a message from the user to themselves, and
 * for a message to another guest who had the user's id before.
 */
function readMessage(data: JsonObject, isNew: boolean): IncomingMessage | null {
  const content = readContent(data);
  const [writer, to] = [readPerson(data.from), readPerson(data.to)];
  const isToUser = isOwnPerson(to);
  // A message that waited on the server contains the sender's old id, which can't be compared with
  // current ones.
  const from = isNew && isToUser ? distinguishNamesake(writer) : writer;
  const isOwn = isOwnPerson(from);
  const peerPerson = isOwn ? to : from;
  const { nameId, nickname } = peerPerson;
  const member = memberOf(peerOf(peerPerson));
  const peer = {
    // If the server left out the id, uses the one from the member list, so that the user can reply.
    peerNameId: nameId || (member?.nameId ?? 0),
    peerNickname: nameOrId(member?.nickname || nickname, nameId),
  };
  const isForSomebodyElse = !isOwn && !isToUser && to.nickname !== '';
  if (!content || peer.peerNickname === '' || (isOwn && isToUser) || isForSomebodyElse) return null;
  const clientId = textOf(data.clientMsgId);
  return {
    ...content,
    messageId: readMessageId(data.id),
    // Includes the sender, so that nobody can suppress other people's messages by reusing their client ids.
    clientId: isOwn || !clientId ? clientId : `${keyOfPeer(peer)} ${clientId}`,
    from,
    writtenSender: textOf(objectOf(data.from).nickname),
    look: writerLook(objectOf(data.from), memberWithSameId(from)),
    isOwn,
    isToUser,
    peer,
  };
}

/**
 * Whether the person is the user. A user without a registered name is a guest, and gets another id with
 * each connection.
 */
function isOwnPerson(person: Person): boolean {
  const { ownNameId: nameId, ownNickname: nickname } = model;
  return isSamePeer(peerOf(person), peerOf({ nameId, nickname }));
}

function addToConversation(message: IncomingMessage): void {
  const { from, isOwn, isToUser, peer, ...content } = message;
  conversations.appendMessage(peer, {
    ...content,
    sender: isOwn ? model.ownNickname : from.nickname || peer.peerNickname,
    delivery: isOwn ? { state: 'sent' } : null,
  });
  if (isToUser && conversations.isBeingRead(peer)) void sendReadReceipt(peer);
}

/**
 * Notifies the user of a message that they can't see now. `isFirst`: the user has no other unread
 * messages from the peer.
 */
function notifyUser(message: IncomingMessage, isFirst: boolean): void {
  const fingerprint = fingerprintOf(message);
  if (fingerprint && notifiedMessages(model.room).isRepeated(fingerprint)) return;
  const { messageId, from, look, peer } = message;
  const { peerNickname } = peer;
  if (isIgnored(peerNickname) || (isRoomScreenOpen() && conversations.isBeingRead(peer))) return;
  const isSilent = !allowAlert('message', from);
  const notification = {
    ...conversationNotification('dm', peer, isSilent),
    body: previewOf(message) || tr('private_message'),
    data: {
      type: 'dm',
      peer: peerNickname,
      peerIcon: look.avatarIcon,
      fromNameId: from.nameId,
      dmId: textOf(messageId || undefined),
    },
  };
  // The room may hear the screen reader over an open microphone. So it never reads out the text, and
  // the name only with the first message.
  if (isFirst && !isSilent)
    announceToScreenReader(`${nameWithRole(personOfPeer(peer))}\n${tr('private_message')}`);
  // If the user is reading older lines of this conversation, only a sound announces the new message.
  const isOnScreen = conversations.isConversationWith(peer, conversationOnScreen());
  void alertUser({
    sound: 'private',
    isMuted: personalSettings.mutePmNotifications,
    isSilent,
    notification: personalSettings.privateNotifications && !isOnScreen ? notification : null,
  });
}

/** The conversation whose newest lines are on screen. */
function findConversationBeingRead(): Conversation | undefined {
  return conversationAtNewestLine() === null ? undefined : model.room.openConversation;
}

/** Marks conversations as read when they are visible, and removes notifications that are no longer needed. */
export function followReading(): void {
  // When the newest lines of a conversation become visible, it counts as read, and its notification is removed.
  reaction(findConversationBeingRead, (conversation) => {
    if (conversation) conversations.markAsRead(conversation);
  });

  // The notifications of people whom the user starts to ignore are removed, too.
  reaction(
    () => model.ignoredNicknames,
    () => {
      for (const conversation of model.room.conversations.rows) {
        if (isIgnored(conversation.peerNickname)) clearConversationNotifications(conversation);
      }
    },
  );
}

/**
 * Handles a message that is new or has waited on the server. Returns the message's id if the server may
 * delete the message, otherwise 0.
 */
function receiveMessage(data: JsonObject, isNew: boolean): PrivateMessageId {
  const message = readMessage(data, isNew);
  if (!message) return 0;
  const { messageId, clientId, isOwn, isToUser, peer } = message;
  if (isOwn && applyEcho(clientId, messageId)) return 0;
  if (wasReceived(message)) return isToUser ? messageId : 0;
  const isRoomOpen = isRoomScreenOpen();
  const isFirst = !conversations.isUnreadWith(peer);
  if (isRoomOpen) addToConversation(message);
  if (!isToUser) return 0;
  notifyUser(message, isFirst);
  return isRoomOpen ? messageId : 0;
}

/**
 * Acknowledges messages after saving them, since the server then deletes them. If the device has no
 * space left, they stay on the server, unless so many are waiting there that newer ones would never
 * arrive.
 */
async function acknowledge(ids: readonly PrivateMessageId[]): Promise<void> {
  const received = ids.filter((id) => id !== 0);
  if (received.length === 0) return;
  if ((await persistedStay.flush()) || received.length >= PULL_LIMIT) {
    void notifyServer((transport) => transport.dmAck(received));
  }
}

export const privateMessageHandlers: MessageHandlers = {
  DM_MSG: (data) => void acknowledge([receiveMessage(data, true)]),
  async DM_PULL_OK({ messages }) {
    const count = () => model.room.privateLines.rows.length;
    const previousCount = count();
    const received = listOf(messages)
      .filter(isJsonObject)
      .map((data) => receiveMessage(data, false));
    const hasNewLines = count() > previousCount;
    // Tells the peer what the user has read while offline.
    const visible = findConversationBeingRead();
    if (visible && !hasNewLines) void sendReadReceipt(visible);
    await acknowledge(received);
    // The server sends only a limited number of messages at a time.
    if (hasNewLines) await pullPrivateMessages();
  },
  DM_CONTROL_EVENT(data) {
    const action = textOf(data.action);
    if (action !== 'delivered' && action !== 'read') return;
    markDelivered(listOf(data.ids).map(readMessageId), action);
  },
};

function identityOf(line: PrivateLine): MessageIdentity | null {
  if (line.kind !== 'message') return null;
  return { id: String(line.messageId || ''), html: line.body, sender: line.sender };
}

/** Removes a private message that the sender has deleted. */
export function removePrivateMessage(deleted: MessageIdentity): void {
  const { privateLines, conversations } = model.room;
  const line = findDeletedLine(privateLines.rows, deleted, identityOf);
  if (!line) return;
  const isInSameConversation = ({ kind, conversationId }: PrivateLine) =>
    kind === 'message' && conversationId === line.conversationId;
  const isNewest = privateLines.rows.findLast(isInSameConversation) === line;
  removePrivateLines((other) => other === line);
  const conversation = conversations.rows.find(({ id }) => id === line.conversationId);
  if (isNewest && conversation) clearConversationNotifications(conversation, ['dm']);
}

/** Requests the messages that are waiting on the server. The room screen also does this when it opens. */
export async function pullPrivateMessages(limit = PULL_LIMIT): Promise<void> {
  await retryUntilReady(() => sendRequest((transport) => transport.dmPull(limit)));
}
