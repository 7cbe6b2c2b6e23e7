import { makeAutoObservable } from 'mobx';
import { newLineKey, type PrivateLine, type PrivateThread } from '../../model/lines';
import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { KestroV2RoomBridge } from '../../session/kestro_v2_room_bridge';
import type { IncomingPrivateLine } from '../../session/room_screen';
import { GeneralSetCtrl } from '../../settings/general_set_ctrl';
import { plainLine } from '../../text/functions';
import { tagValue, withTagEntry } from '../../text/tags';

/**
 * The private conversations of this stay in the room, each with the member of one nickname. The
 * screen shows the public chat, the list of conversations, or one of them.
 */
export class PrivateConversations {
  /** The list of conversations is shown in place of the chat. */
  privateInboxOpen = false;

  constructor() {
    makeAutoObservable(this);
  }

  /** The peer of the conversation on screen, "" while the public chat or the list shows. */
  currentPrivatePeer(): string {
    return model.room.PrvOpenName;
  }

  isPrivateConversation(): boolean {
    return model.room.PrvOpenName !== '';
  }

  /** The conversations without the row that stands for the public room, for those who draw them. */
  watched(): readonly PrivateThread[] {
    return model.room.threads.watched().filter(isConversation);
  }

  /** Shows the conversation with the member; the first time, it begins with a greeting. */
  OpenPrvt(peerNickname: string, icon: string): void {
    const peer = peerNickname.trim();
    if (peer === '' || sameNick(peer, model.room.PrvOpenName)) return;
    const known = threadWith(peer);
    const thread = known ?? this.begin(peer, icon);
    const { room } = model;
    const lines = room.privateLines.rows.filter((line) => line.Pri_id === thread.PrvID);
    room.openConversation.replaceAll(known ? lines : [systemLine(thread.PrvID, 'Hello')]);
    room.UsersDrawerOpen = false;
    this.privateInboxOpen = false;
    room.PrvOpenName = thread.PrvName;
    room.PrvOpenId = thread.PrvID;
    room.openConversation.repaint();
    this.markPrivateRead(peer);
    KestroV2RoomBridge.notifyPrivateOpen(peer);
    void KestroV2RoomBridge.markPrivateConversationRead(peer);
  }

  /** Shows the public chat. */
  goPublic(): void {
    const { room } = model;
    if (room.PrvOpenName) KestroV2RoomBridge.notifyPrivateClose(room.PrvOpenName);
    this.showPublic();
    room.UsersDrawerOpen = false;
    this.markAllPrivateRead();
  }

  /** The same without a word to the peer, when something else takes the place of the conversation. */
  showPublic(): void {
    this.privateInboxOpen = false;
    model.room.PrvOpenName = '';
    model.room.PrvOpenId = '';
  }

  /** Forgets the conversation with the member and all its messages. */
  closePrivateByName(peer: string): void {
    const { room } = model;
    const thread = threadWith(peer);
    if (thread) {
      room.threads.removeWhere((row) => row === thread);
      room.privateLines.removeWhere((line) => line.Pri_id === thread.PrvID);
      room.threads.repaint();
      if (!sameNick(room.PrvOpenName, peer)) return;
      room.openConversation.clear();
    }
    this.goPublic();
  }

  closeCurrentPrivateSession(): void {
    this.closePrivateByName(model.room.PrvOpenName);
  }

  openPrivateInbox(): void {
    this.markPrivateInboxSeen();
    this.showPublic();
    model.room.UsersDrawerOpen = false;
    this.privateInboxOpen = true;
  }

  markPrivateInboxSeen(): void {
    const peer = model.room.PrvOpenName;
    if (peer === '') {
      this.markAllPrivateRead();
      return;
    }
    this.markPrivateRead(peer);
    void KestroV2RoomBridge.markPrivateConversationRead(peer);
  }

  markPrivateRead(peer: string): void {
    const thread = threadWith(peer);
    if (thread) markRead([thread]);
  }

  markAllPrivateRead(): void {
    markRead(model.room.threads.rows);
  }

  /** How many conversations have something unread. */
  privateInboxCount(): number {
    if (GeneralSetCtrl.mutePrivateBadgesEnabled()) return 0;
    return this.watched().filter((thread) => thread.PrvColo === '1').length;
  }

  hasUnreadPrivateInbox(): boolean {
    return this.privateInboxCount() > 0;
  }

  hasUnreadPrivateWith(peer: string): boolean {
    if (GeneralSetCtrl.mutePrivateBadgesEnabled()) return false;
    return this.watched().some((row) => row.PrvColo === '1' && sameNick(row.PrvName, peer));
  }

  hasPrivateSessionWith(peer: string): boolean {
    return this.watched().some((row) => sameNick(row.PrvName, peer));
  }

  /** Writes a message into its conversation, which begins with it if need be. */
  appendPrivateLocal(message: IncomingPrivateLine): void {
    const { peerNickname: peer, senderName } = message;
    if (peer.trim() === '') return;
    const { room } = model;
    const thread = threadWith(peer) ?? this.begin(peer, message.icon);
    const isOpen = thread.PrvID === room.PrvOpenId;
    const isOwn = senderName.trim() === '' || sameNick(senderName, model.MyNickname);
    thread.PrvDeck = message.preview || plainLine(message.body);
    thread.PrvColo = isOwn || isOpen || GeneralSetCtrl.mutePrivateBadgesEnabled() ? '0' : '1';
    const line: PrivateLine = {
      key: newLineKey(),
      Pri_id: thread.PrvID,
      Pri_Name: senderName,
      Pri_Font: message.textColor,
      Pri_Icon: message.icon,
      Pri_Color: '0',
      Pri_Msg: message.body,
      Pri_Time: localTime(new Date(platform.clock.now())),
      Pri_Type: message.entryType,
      Pri_Hma: message.fileType,
      Pri_CLTP: message.colorType,
      Pri_Img: message.imageUrl,
      Pri_Tag: message.tag,
    };
    room.privateLines.append(line);
    room.threads.repaint();
    if (!isOpen) return;
    room.openConversation.append(line);
    room.openConversation.repaint();
  }

  /** Binds the server's id to the own message; false when there is none under that client id. */
  bindPrivateServerMessageId(clientId: string, serverId: number): boolean {
    const line = lineOfClient(clientId);
    if (!line || serverId <= 0) return false;
    // What has come back from the server was sent, whatever it looked like before.
    line.Pri_Tag = withTagEntry(withTagEntry(line.Pri_Tag, 'notSent', ''), 'dm', serverId);
    model.room.openConversation.repaint();
    return true;
  }

  /** Marks an own message as not sent, with the reason in words for the user. */
  markNotSent(clientId: string, reason: string): void {
    const line = lineOfClient(clientId);
    // An echo that came meanwhile knows better.
    if (!line || tagValue(line.Pri_Tag, 'dm')) return;
    line.Pri_Tag = withTagEntry(line.Pri_Tag, 'notSent', reason);
    model.room.openConversation.repaint();
  }

  updatePrivateMessageStatuses(ids: readonly number[], status: string): void {
    const told = new Set(ids.map(String));
    for (const line of model.room.privateLines.rows) {
      if (!told.has(tagValue(line.Pri_Tag, 'dm'))) continue;
      line.Pri_Tag = withTagEntry(line.Pri_Tag, 'dmstatus', status.trim().toLowerCase());
    }
    model.room.openConversation.repaint();
  }

  private begin(peer: string, icon: string): PrivateThread {
    const { room } = model;
    const thread: PrivateThread = {
      PrvName: peer.trim(),
      PrvID: String(room.PrvNextId),
      PrvIcon: room.members.findByNickname(peer)?.USicon || icon,
      PrvDeck: '',
      PrvType: 'PRV',
      PrvColo: '0',
    };
    room.PrvNextId += 1;
    room.threads.append(thread);
    room.threads.repaint();
    return thread;
  }
}

/** By the kind of the row, not by its name: a member may be called "All". */
function isConversation(thread: PrivateThread): boolean {
  return thread.PrvType === 'PRV';
}

function threadWith(peer: string): PrivateThread | undefined {
  return model.room.threads.rows.find((row) => isConversation(row) && sameNick(row.PrvName, peer));
}

function lineOfClient(clientId: string): PrivateLine | undefined {
  if (clientId === '') return undefined;
  return model.room.privateLines.rows.findLast(
    (line) => tagValue(line.Pri_Tag, 'client') === clientId,
  );
}

function markRead(threads: readonly PrivateThread[]): void {
  const unread = threads.filter((thread) => thread.PrvColo === '1');
  if (unread.length === 0) return;
  for (const thread of unread) thread.PrvColo = '0';
  model.room.threads.repaint();
}

/** A line in which the app itself says something. */
export function systemLine(conversationId: string, text: string): PrivateLine {
  return {
    key: newLineKey(),
    Pri_id: conversationId,
    Pri_Name: text,
    Pri_Font: '',
    Pri_Icon: '',
    Pri_Color: '',
    Pri_Msg: '',
    Pri_Time: '',
    Pri_Type: 'MsgUser',
    Pri_Hma: '',
    Pri_CLTP: '',
    Pri_Img: '',
    Pri_Tag: '',
  };
}

/** "9:05 AM" */
function localTime(date: Date): string {
  const hours = date.getHours();
  const minutes = String(date.getMinutes()).padStart(2, '0');
  return `${hours % 12 || 12}:${minutes} ${hours < 12 ? 'AM' : 'PM'}`;
}
