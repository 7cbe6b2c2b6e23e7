import { makeAutoObservable } from 'mobx';
import { tr } from '../../i18n/translations';
import { type Conversation, type Peer, PUBLIC_ROOM } from '../../model/conversations';
import { newLineKey, type PrivateLine, type PrivateMessage } from '../../model/lines';
import { type Look, lookOf, UNKNOWN_LOOK } from '../../model/look';
import { model } from '../../model/model';
import { isRegistered } from '../../model/name_ids';
import { timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { personalSettings } from '../../settings/personal_settings';
import { escapeHtml } from '../../text/html_tokenizer';
import { linesOverLimit } from '../history_limit';
import { mayBeNamesake } from '../members/alert_rate_limit';
import { isIgnored } from '../members/ignoring';
import { isSamePeer, memberOf, memberWithSameId, personOfPeer } from '../members/peers';
import { perOwner } from '../per_owner';
import { currentSession, type RoomSession } from '../room_session';
import { conversationAtNewestLine } from '../visible_conversation';
import { clearConversationNotifications } from './conversation_notifications';
import { isGivenUp, isUnsent } from './delivery';
import { updatePeerId } from './guest_identity';
import { previewOf } from './message_content';
import { privateLocalLine, removePrivateLines } from './private_lines';
import { acknowledgeSeen, notifyPeer, receivedMessages, sendReadReceipt } from './read_receipts';

type NewPrivateMessage = Omit<
  PrivateMessage,
  'key' | 'time' | 'kind' | 'conversationId' | 'isUnseen' | 'isReadTold'
>;

/**
 * The private conversations during this stay in the room, one for each peer. The screen shows the
 * public chat, the list of conversations, or a single conversation.
 */
class Conversations {
  /** The ids of the conversations that have been visible in the list since it was opened. */
  private readonly seenInList = new Set<number>();

  constructor() {
    // All methods become actions, so that observers never see a partial change.
    makeAutoObservable<Conversations, 'seenInList'>(this, { seenInList: false });
  }

  /** The private conversations. The model's list also has an entry for the public room. */
  get all(): readonly Conversation[] {
    return model.room.conversations.rows.filter(({ isPrivate }) => isPrivate);
  }

  /**
   * Shows the conversation with the peer; a new one begins with a greeting. `look` is used if the
   * peer isn't in the room.
   */
  open(peer: Peer, look?: Partial<Look>): void {
    const { room } = model;
    room.isMembersDrawerOpen = false;
    room.isInboxOpen = false;
    const conversation = conversationWith(peer) ?? addGreeting(createConversation(peer, look));
    const { id } = conversation;
    if (id !== room.openConversationId) {
      room.openConversationId = id;
      void notifyPeer('open', conversation);
    }
    // Users who open an unread conversation want to see the new lines, not the place where they stopped
    // reading.
    if (conversation.isUnread && room.isReadingOlder) {
      room.scrollTarget = room.privateLines.rows.findLast(
        (line) => line.conversationId === id,
      )?.key;
    }
  }

  /** Marks the conversation as read, and sends the peer a read receipt. */
  markAsRead(conversation: Conversation): void {
    markRead(conversation);
    void sendReadReceipt(conversation);
  }

  /** Shows the public chat. */
  openPublicChat(): void {
    const { room } = model;
    if (room.openConversation) void notifyPeer('close', room.openConversation);
    // Conversations that were visible in the list no longer count as unread: the user knows that they
    // contain something new.
    const seen = ({ id, isUnread }: Conversation) => isUnread && this.seenInList.has(id);
    if (room.isInboxOpen) room.conversations.rows.filter(seen).forEach(markRead);
    this.showPublicSilently();
    room.isMembersDrawerOpen = false;
  }

  /** Shows the public chat without telling the peer that the user has closed the conversation. */
  showPublicSilently(): void {
    const { room } = model;
    room.isInboxOpen = false;
    room.openConversationId = PUBLIC_ROOM;
  }

  /** Deletes the conversation and all its messages. */
  deleteConversation(conversation: Conversation): void {
    const { room } = model;
    void acknowledgeSeen(receivedMessages(conversation.id));
    clearConversationNotifications(conversation);
    if (conversation === room.openConversation) this.openPublicChat();
    room.conversations.removeWhere((other) => other === conversation);
    removePrivateLines((line) => line.conversationId === conversation.id);
    const { [conversation.id]: _, ...drafts } = room.drafts;
    room.drafts = drafts;
  }

  /** Called when the conversation has become visible in the list. */
  markSeenInList(id: number): void {
    this.seenInList.add(id);
  }

  /** Shows the list of conversations in place of the chat. */
  openInbox(): void {
    const { room } = model;
    this.seenInList.clear();
    this.showPublicSilently();
    room.isMembersDrawerOpen = false;
    room.isInboxOpen = true;
  }

  /** The number of conversations that are shown as unread. */
  unreadCount(): number {
    return this.all.filter(showsUnread).length;
  }

  /** Opens the unread conversation, or the list if there isn't exactly one. */
  openUnread(): void {
    const [unread, ...others] = this.all.filter(showsUnread);
    if (unread && others.length === 0) this.open(unread);
    else this.openInbox();
  }

  /** Whether the id belongs to the conversation with the peer. */
  isConversationWith(peer: Peer, conversationId: number | null): boolean {
    return conversationId !== null && conversationWith(peer)?.id === conversationId;
  }

  /** Whether the newest lines of the conversation with the peer are on screen. */
  isBeingRead(peer: Peer): boolean {
    return this.isConversationWith(peer, conversationAtNewestLine());
  }

  /** Whether the peer has written something that the user hasn't read. */
  isUnreadWith(peer: Peer): boolean {
    const id = conversationWith(peer)?.id;
    return model.room.privateLines.rows.some(
      (line) =>
        line.kind === 'message' &&
        line.conversationId === id &&
        line.isUnseen &&
        // An own message that failed also counts as unseen.
        line.delivery === null,
    );
  }

  /** The conversation with that member. */
  withMember(nameId: number): Conversation | undefined {
    return this.byMember.get(nameId);
  }

  /** The conversations, keyed by the current name id of their peer. */
  private get byMember(): ReadonlyMap<number | undefined, Conversation> {
    return new Map(this.all.map((one) => [memberOf(one)?.nameId, one]));
  }

  /** Adds a message to the conversation with the peer, which is created if necessary. */
  appendMessage(peer: Peer, message: NewPrivateMessage): void {
    const { room } = model;
    const isOwn = message.delivery !== null;
    const conversation =
      conversationWith(peer) ?? createConversation(peer, isOwn ? {} : message.look);
    updatePeerId(conversation, peer.peerNameId);
    // Without auto-scroll the message may be below the visible lines. If it fits on the screen, the
    // timeline resets this.
    if (!isOwn && !personalSettings.autoScroll && conversation === room.openConversation) {
      room.isReadingOlder = true;
    }
    const isSeen = isOwn || conversation.id === conversationAtNewestLine();
    // A user who replies, maybe on another device, has seen the other messages.
    if (isOwn && conversation.isUnread) markRead(conversation);
    const nextLine = findNextLine(conversation.id, message);
    room.conversations.change(conversation, {
      ...(!nextLine && { preview: previewOf(message) }),
      isUnread: !isSeen,
      ...(!isOwn && !isRegistered(peer.peerNameId) && { rank: rankInRoom(peer) }),
    });
    const line: PrivateMessage = {
      ...message,
      kind: 'message',
      conversationId: conversation.id,
      isUnseen: !isSeen,
      isReadTold: false,
      key: newLineKey(),
      time: platform.clock.now(),
    };
    if (nextLine) room.privateLines.insertBefore(nextLine, line);
    else room.privateLines.append(line);
    removeOldestLines(conversation, line);
  }

  /** Adds a line from the app itself, such as about a call; `isNews` marks it as unread. */
  appendLocalLine(peer: Peer, text: string, isNews: boolean): void {
    const { room } = model;
    const conversation = conversationWith(peer) ?? createConversation(peer);
    const isUnseen = isNews && conversation.id !== conversationAtNewestLine();
    room.conversations.change(conversation, {
      preview: text,
      ...(isUnseen && { isUnread: true }),
    });
    const line = privateLocalLine(conversation.id, escapeHtml(text));
    const timedLine = { ...line, isUnseen, time: platform.clock.now() };
    room.privateLines.append(timedLine);
    removeOldestLines(conversation, timedLine);
  }
}

export const conversations = new Conversations();

/**
 * Whether to show the conversation as unread. The user can disable that, and it never applies to
 * ignored peers.
 */
export function showsUnread({ isUnread, peerNickname }: Conversation): boolean {
  return isUnread && !personalSettings.mutePmBadges && !isIgnored(peerNickname);
}

/** Also checks `isPrivate`, since a member may be called "All", like the entry for the public room. */
function conversationWith(peer: Peer): Conversation | undefined {
  return model.room.conversations.rows.find((one) => one.isPrivate && isSamePeer(one, peer));
}

/** All lines that arrive over the session's connection have a greater key than this. */
const firstKeyOfSession = perOwner<RoomSession, number>(newLineKey);

/**
 * Restarting the server takes longer than this. Lines that arrived more recently, maybe on another
 * page, are therefore still in the order of their ids.
 */
const SAME_ORDER_MS = 10_000;

/**
 * Finds the peer's line that has to follow this message. After a reconnect, new messages can arrive
 * before those that waited on the server. Message ids are in order until the server restarts.
 */
function findNextLine(
  conversationId: number,
  { messageId, delivery }: NewPrivateMessage,
): PrivateLine | undefined {
  const session = currentSession();
  if (!session || messageId === 0 || delivery) return undefined;
  const firstKey = firstKeyOfSession(session);
  const received = receivedMessages(conversationId);
  const lastEarlier = received.findLastIndex((line) => BigInt(line.messageId) <= BigInt(messageId));
  const isInOrder = ({ key, time }: PrivateMessage) =>
    key > firstKey || (lastEarlier >= 0 && timeSince(platform.clock, time) < SAME_ORDER_MS);
  return received.slice(lastEarlier + 1).find(isInOrder);
}

/**
 * Values from the member list take precedence over the arguments, since a notification may contain an
 * old name of its sender. People who aren't in the room have no rank here, whatever their rank is
 * elsewhere.
 */
function createConversation(peer: Peer, look?: Partial<Look>): Conversation {
  const { room } = model;
  const { peerNameId, peerNickname } = peer;
  const member = memberOf(peer);
  const conversation: Conversation = {
    ...(member ? lookOf(member) : lookOf(UNKNOWN_LOOK, { ...look, rank: 0 })),
    id: room.nextConversationId,
    peerNameId,
    peerNickname: member?.nickname || peerNickname,
    preview: '',
    isPrivate: true,
    isUnread: false,
  };
  room.nextConversationId += 1;
  room.conversations.append(conversation);
  if (mayBeNamesake(personOfPeer(conversation))) {
    const warning = tr('maybe_a_namesake', { name: peerNickname });
    room.privateLines.append(privateLocalLine(conversation.id, escapeHtml(warning)));
  }
  return conversation;
}

/** The rank of the member who has the peer's id. A guest's name isn't enough, since others can take it. */
const rankInRoom = ({ peerNameId: nameId, peerNickname: nickname }: Peer) =>
  memberWithSameId({ nameId, nickname })?.rank ?? 0;

function addGreeting(conversation: Conversation): Conversation {
  model.room.privateLines.append(privateLocalLine(conversation.id, tr('conversation_greeting')));
  return conversation;
}

/**
 * Removes the oldest lines if there are too many, but never messages that are waiting to be sent or
 * have failed.
 */
function removeOldestLines(conversation: Conversation, newest: PrivateLine): void {
  const isInConversation = (line: PrivateLine) => line.conversationId === conversation.id;
  const all = () => model.room.privateLines.rows.filter(isInConversation);
  const oldest = new Set(linesOverLimit(conversation, newest, all));
  if (oldest.size === 0) return;
  removePrivateLines((line) => oldest.has(line) && !isUnsent(line) && !isGivenUp(line));
}

function markRead(conversation: Conversation): void {
  const { conversations, privateLines } = model.room;
  const isUnseenHere = ({ conversationId, isUnseen }: PrivateLine) =>
    isUnseen && conversationId === conversation.id;
  if (conversation.isUnread) conversations.change(conversation, { isUnread: false });
  if (privateLines.rows.some(isUnseenHere)) {
    privateLines.replaceAll(
      privateLines.rows.map((line) => (isUnseenHere(line) ? { ...line, isUnseen: false } : line)),
    );
  }
  clearConversationNotifications(conversation);
}
