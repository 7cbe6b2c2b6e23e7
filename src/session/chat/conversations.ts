import { makeAutoObservable } from 'mobx';
import { type Conversation, PUBLIC_ROOM } from '../../model/conversations';
import { newLineKey, type PrivateLocalLine, type PrivateMessage } from '../../model/lines';
import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { personalSettings } from '../../settings/personal_settings';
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

  /** Shows the conversation with the member; the first time, it begins with a greeting. */
  open(peerNickname: string, icon: string): void {
    const { room } = model;
    const peer = peerNickname.trim();
    if (peer === '' || sameNick(peer, room.openPeer)) return;
    const conversation = conversationWith(peer) ?? greet(begin(peer, icon));
    room.isMembersDrawerOpen = false;
    room.isInboxOpen = false;
    room.openPeer = conversation.peerNickname;
    room.openConversationId = conversation.id;
    markRead([conversation]);
    tellOpened(peer);
    void tellRead(peer);
  }

  /** Shows the public chat. */
  goPublic(): void {
    const { room } = model;
    if (room.openPeer) tellClosed(room.openPeer);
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
    if (conversation) {
      room.conversations.removeWhere((other) => other === conversation);
      room.privateLines.removeWhere((line) => line.conversationId === conversation.id);
      room.conversations.repaint();
      if (!sameNick(room.openPeer, peer)) return;
    }
    this.goPublic();
  }

  closeOpen(): void {
    this.close(model.room.openPeer);
  }

  /** Shows the list of conversations in place of the chat. */
  openInbox(): void {
    const { room } = model;
    const open = conversationWith(room.openPeer);
    markRead(open ? [open] : room.conversations.rows);
    if (open) void tellRead(room.openPeer);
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

  /** Writes a message into its conversation, which begins with it if need be. */
  append(peer: string, message: NewPrivateMessage): void {
    const { room } = model;
    const conversation = conversationWith(peer) ?? begin(peer, message.avatarIcon);
    const isSeen = message.delivery !== null || conversation.id === room.openConversationId;
    conversation.preview = previewOf(message);
    conversation.isUnread = !isSeen && !personalSettings.mutePmBadges;
    room.conversations.repaint();
    room.privateLines.append({
      ...message,
      kind: 'message',
      conversationId: conversation.id,
      // Here people show neither their rank nor, once they have left, their photo.
      senderRank: 0,
      avatarUrl: '',
      key: newLineKey(),
      time: platform.clock.now(),
    });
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

function begin(peer: string, icon: string): Conversation {
  const { room } = model;
  const conversation: Conversation = {
    id: room.nextConversationId,
    peerNickname: peer.trim(),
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
