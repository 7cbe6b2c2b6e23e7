import { makeAutoObservable } from 'mobx';
import { type Conversation, PUBLIC_ROOM } from '../../model/conversations';
import {
  newLineKey,
  type PrivateLine,
  type PrivateLocalLine,
  type PrivateMessage,
} from '../../model/lines';
import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { personalSettings } from '../../settings/personal_settings';
import { nameIdOf } from '../members/member_names';
import { tellClosed, tellOpened, tellRead } from './conversation_reports';
import { previewOf } from './message_content';

type NewPrivateMessage = Omit<
  PrivateMessage,
  'key' | 'time' | 'kind' | 'conversationId' | 'senderRank' | 'avatarUrl'
>;

/**
 * The private conversations of this stay in the room, each with the member of one nickname. The
 * screen shows the public chat, the list of conversations, or one of them.
 */
class Conversations {
  constructor() {
    // Each change is seen as a whole: an open peer without their conversation would mislead.
    makeAutoObservable(this);
  }

  /** The conversations without the one that stands for the public room, for those who draw them. */
  watched(): readonly Conversation[] {
    return model.room.conversations.watched().filter(({ isPrivate }) => isPrivate);
  }

  /**
   * Shows the conversation with the member; the first time, it begins with a greeting. With a name id
   * it goes on with whom that is now: another may have taken the nickname.
   */
  open(peerNickname: string, icon: string, nameId = 0): void {
    const { room } = model;
    const peer = peerNickname.trim();
    const known = conversationWith(peer);
    if (known && nameId > 0) known.peerNameId = nameId;
    if (peer === '' || sameNick(peer, room.openPeer)) return;
    const conversation = known ?? greet(begin(peer, icon, nameId));
    room.isMembersDrawerOpen = false;
    room.isInboxOpen = false;
    room.openPeer = conversation.peerNickname;
    room.openConversationId = conversation.id;
    markRead([conversation]);
    tellOpened(conversation.peerNameId);
    void tellRead(conversation.peerNameId);
  }

  /** Shows the public chat. */
  goPublic(): void {
    const { room } = model;
    tellClosed(this.peerNameId(room.openPeer));
    this.showPublic();
    room.isMembersDrawerOpen = false;
    markRead(room.conversations.rows);
  }

  /** The same without a word to the peer, when something else takes the place of the conversation. */
  showPublic(): void {
    const { room } = model;
    room.isInboxOpen = false;
    room.openPeer = '';
    room.openConversationId = PUBLIC_ROOM;
  }

  /** Forgets the conversation with the member and all its messages. */
  close(peer: string): void {
    const { room } = model;
    const conversation = conversationWith(peer);
    if (!conversation || conversation.id === room.openConversationId) this.goPublic();
    if (!conversation) return;
    room.conversations.removeWhere((other) => other === conversation);
    room.privateLines.removeWhere((line) => line.conversationId === conversation.id);
    room.conversations.repaint();
  }

  closeOpen(): void {
    this.close(model.room.openPeer);
  }

  /** Shows the list of conversations in place of the chat. */
  openInbox(): void {
    const { room } = model;
    const open = conversationWith(room.openPeer);
    markRead(open ? [open] : room.conversations.rows);
    if (open) void tellRead(open.peerNameId);
    this.showPublic();
    room.isMembersDrawerOpen = false;
    room.isInboxOpen = true;
  }

  /** How many conversations have something unread. */
  unreadCount(): number {
    if (personalSettings.mutePmBadges) return 0;
    return this.watched().filter(({ isUnread }) => isUnread).length;
  }

  hasUnreadFrom(peer: string): boolean {
    if (personalSettings.mutePmBadges) return false;
    return this.watched().some((one) => one.isUnread && sameNick(one.peerNickname, peer));
  }

  has(peer: string): boolean {
    return this.watched().some((one) => sameNick(one.peerNickname, peer));
  }

  /** To whom the conversation with that nickname goes, 0 when nobody knows. */
  peerNameId(peer: string): number {
    return conversationWith(peer)?.peerNameId || nameIdOf(peer);
  }

  /** Writes a message into its conversation, which begins with it if need be. */
  append(peer: string, message: NewPrivateMessage, nameId = 0): void {
    const { room } = model;
    const conversation = conversationWith(peer) ?? begin(peer, message.avatarIcon, nameId);
    if (nameId > 0) conversation.peerNameId = nameId;
    const isSeen = message.delivery !== null || conversation.id === room.openConversationId;
    const later = laterLine(conversation.id, message);
    if (!later) conversation.preview = previewOf(message);
    conversation.isUnread = !isSeen && !personalSettings.mutePmBadges;
    room.conversations.repaint();
    const line: PrivateMessage = {
      ...message,
      kind: 'message',
      conversationId: conversation.id,
      // Here people show neither their rank nor, once they have left, their photo.
      senderRank: 0,
      avatarUrl: '',
      key: newLineKey(),
      time: platform.clock.now(),
    };
    if (later) room.privateLines.insertBefore(later, line);
    else room.privateLines.append(line);
    room.privateLines.repaint();
  }
}

export const conversations = new Conversations();

/** By its kind, not by its name alone: a member may be called "All". */
function conversationWith(peer: string): Conversation | undefined {
  return model.room.conversations.rows.find(
    (one) => one.isPrivate && sameNick(one.peerNickname, peer),
  );
}

/**
 * What the peer wrote after this message. After a lost connection the newest messages can come first,
 * and then those that have waited at the server.
 */
function laterLine(
  conversationId: number,
  { messageId, delivery }: NewPrivateMessage,
): PrivateLine | undefined {
  if (messageId <= 0 || delivery) return undefined;
  return model.room.privateLines.rows.find(
    (line) =>
      line.kind === 'message' &&
      line.conversationId === conversationId &&
      line.delivery === null &&
      line.messageId > messageId,
  );
}

function begin(peer: string, icon: string, nameId: number): Conversation {
  const { room } = model;
  const conversation: Conversation = {
    id: room.nextConversationId,
    peerNickname: peer.trim(),
    peerNameId: nameId || nameIdOf(peer),
    avatarIcon: room.members.findByNickname(peer)?.avatarIcon || icon,
    preview: '',
    isPrivate: true,
    isUnread: false,
  };
  room.nextConversationId += 1;
  room.conversations.append(conversation);
  room.conversations.repaint();
  return conversation;
}

function greet(conversation: Conversation): Conversation {
  model.room.privateLines.append(privateLocalLine(conversation.id, 'Hello'));
  return conversation;
}

function markRead(conversations: readonly Conversation[]): void {
  const unread = conversations.filter(({ isUnread }) => isUnread);
  if (unread.length === 0) return;
  for (const conversation of unread) conversation.isUnread = false;
  model.room.conversations.repaint();
}

/** A line in which the app itself says something. */
export function privateLocalLine(conversationId: number, body: string): PrivateLocalLine {
  return { key: newLineKey(), time: 0, kind: 'local', conversationId, body };
}
