import { makeAutoObservable } from 'mobx';
import { tr } from '../../i18n/translations';
import { type Conversation, type Peer, PUBLIC_ROOM } from '../../model/conversations';
import { newLineKey, type PrivateLine, type PrivateMessage } from '../../model/lines';
import { type Look, lookOf, UNKNOWN_LOOK } from '../../model/look';
import { model } from '../../model/model';
import { isRegistered } from '../../model/people';
import { timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { personalSettings } from '../../settings/personal_settings';
import { escapeHtml } from '../../text/html_tokenizer';
import { linesOverLimit } from '../history_limit';
import { mayBeNamesake } from '../members/alert_rate_limit';
import { isIgnored } from '../members/ignoring';
import { isSamePeer, memberOf, memberUnderId, personOfPeer } from '../members/peers';
import { perOwner } from '../per_owner';
import { currentSession, type RoomSession } from '../room_session';
import { conversationAtNewest } from '../visible_conversation';
import { clearConversationNotifications } from './conversation_notifications';
import { isGivenUp, isUnsent } from './delivery';
import { updatePeerId } from './guest_identity';
import { previewOf } from './message_content';
import { privateLocalLine, removePrivateLines } from './private_lines';
import { acknowledgeSeen, notifyPeer, receivedIn, sendReadReceipt } from './read_receipts';

type NewPrivateMessage = Omit<
  PrivateMessage,
  'key' | 'time' | 'kind' | 'conversationId' | 'isUnseen' | 'isReadTold'
>;

/**
 * The private conversations of this stay in the room, one for each peer. The screen shows the public
 * chat, the list of conversations, or one of them.
 */
class Conversations {
  /** Those that have been in sight since the list was opened. */
  private readonly seenInList = new Set<number>();

  constructor() {
    // Each change is seen as a whole.
    makeAutoObservable<Conversations, 'seenInList'>(this, { seenInList: false });
  }

  /** The conversations without the one that stands for the public room, for those who draw them. */
  observed(): readonly Conversation[] {
    return model.room.conversations.observed().filter(({ isPrivate }) => isPrivate);
  }

  /**
   * Shows the conversation with the peer; the first time, it begins with a greeting. How they look may be told
   * of somebody whom the room doesn't have.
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
    // Whoever opens what is marked as new wants to see it, not the lines that they read last.
    if (conversation.isUnread && room.isReadingOlder) {
      room.scrollTarget = room.privateLines.rows.findLast(
        (line) => line.conversationId === id,
      )?.key;
    }
  }

  /** The user sees the conversation: the peer hears that it was read. */
  read(conversation: Conversation): void {
    markRead(conversation);
    void sendReadReceipt(conversation);
  }

  /** Shows the public chat. */
  goPublic(): void {
    const { room } = model;
    if (room.openConversation) void notifyPeer('close', room.openConversation);
    // Whoever has seen it in the list knows what is new; what is left unread needs no more calling.
    const seen = ({ id, isUnread }: Conversation) => isUnread && this.seenInList.has(id);
    if (room.isInboxOpen) room.conversations.rows.filter(seen).forEach(markRead);
    this.showPublic();
    room.isMembersDrawerOpen = false;
  }

  /** The same without a word to the peer, when something else takes the place of the conversation. */
  showPublic(): void {
    const { room } = model;
    room.isInboxOpen = false;
    room.openConversationId = PUBLIC_ROOM;
  }

  /** Forgets the conversation and all its messages. */
  close(conversation: Conversation): void {
    const { room } = model;
    void acknowledgeSeen(receivedIn(conversation.id));
    clearConversationNotifications(conversation);
    if (conversation === room.openConversation) this.goPublic();
    room.conversations.removeWhere((other) => other === conversation);
    removePrivateLines((line) => line.conversationId === conversation.id);
    const { [conversation.id]: _, ...drafts } = room.drafts;
    room.drafts = drafts;
  }

  /** The conversation has come into sight in the list. */
  noteListed(id: number): void {
    this.seenInList.add(id);
  }

  /** Shows the list of conversations in place of the chat. */
  openInbox(): void {
    const { room } = model;
    this.seenInList.clear();
    this.showPublic();
    room.isMembersDrawerOpen = false;
    room.isInboxOpen = true;
  }

  /** How many conversations have something unread. */
  unreadCount(): number {
    return this.observed().filter(showsUnread).length;
  }

  /** Shows the conversation that has something unread, or the list where several have. */
  openUnread(): void {
    const [unread, ...others] = this.observed().filter(showsUnread);
    if (unread && others.length === 0) this.open(unread);
    else this.openInbox();
  }

  /** Whether that conversation is the one with the peer. */
  isWith(peer: Peer, conversationId: number | null): boolean {
    return conversationId !== null && conversationWith(peer)?.id === conversationId;
  }

  /** Whether the user hasn't read all that the peer has written. */
  isUnreadWith(peer: Peer): boolean {
    const id = conversationWith(peer)?.id;
    return model.room.privateLines.rows.some(
      (line) => line.kind === 'message' && line.conversationId === id && line.isUnseen,
    );
  }

  /** The conversation with that member, for those who draw the member. */
  withMember(nameId: number): Conversation | undefined {
    return this.byMember.get(nameId);
  }

  /** By the id that the peer has now. */
  private get byMember(): ReadonlyMap<number | undefined, Conversation> {
    return new Map(this.observed().map((one) => [memberOf(one)?.nameId, one]));
  }

  /** Writes a message into its conversation, which begins with it if need be. */
  append(peer: Peer, message: NewPrivateMessage): void {
    const { room } = model;
    const isOwn = message.delivery !== null;
    const conversation =
      conversationWith(peer) ?? createConversation(peer, isOwn ? {} : message.look);
    updatePeerId(conversation, peer.peerNameId);
    // Without auto-scroll it comes below what is in sight. The timeline tells if there is room for it.
    if (!isOwn && !personalSettings.autoScroll && conversation === room.openConversation) {
      room.isReadingOlder = true;
    }
    const isSeen = isOwn || conversation.id === conversationAtNewest();
    // Whoever answers, maybe on another device, has seen the rest.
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

  /** Writes what the app itself tells of the peer; as unread when it is news to the user. */
  note(peer: Peer, text: string, isNews: boolean): void {
    const { room } = model;
    const conversation = conversationWith(peer) ?? createConversation(peer);
    const isUnseen = isNews && conversation.id !== conversationAtNewest();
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

/** Whether the conversation is marked as unread, which the user may not want. */
export function showsUnread({ isUnread, peerNickname }: Conversation): boolean {
  return isUnread && !personalSettings.mutePmBadges && !isIgnored(peerNickname);
}

/** By its kind, too: a member may be called "All". */
function conversationWith(peer: Peer): Conversation | undefined {
  return model.room.conversations.rows.find((one) => one.isPrivate && isSamePeer(one, peer));
}

/** What has come over a connection has a greater key. */
const firstKeyOfSession = perOwner<RoomSession, number>(newLineKey);

/** A server isn't restarted so soon: what has come meanwhile, perhaps to another page, is in its order. */
const SAME_ORDER_MS = 10_000;

/**
 * What the peer wrote after this message. Over a new connection the newest messages can come first, and then
 * those that have waited at the server. It numbers them in their order, until it is restarted.
 */
function findNextLine(
  conversationId: number,
  { messageId, delivery }: NewPrivateMessage,
): PrivateLine | undefined {
  const session = currentSession();
  if (!session || messageId === 0 || delivery) return undefined;
  const firstKey = firstKeyOfSession(session);
  const received = receivedIn(conversationId);
  const lastEarlier = received.findLastIndex((line) => BigInt(line.messageId) <= BigInt(messageId));
  const isInOrder = ({ key, time }: PrivateMessage) =>
    key > firstKey || (lastEarlier >= 0 && timeSince(platform.clock, time) < SAME_ORDER_MS);
  return received.slice(lastEarlier + 1).find(isInOrder);
}

/**
 * A notification may be older than its writer's name: what the room says of them counts more. Whoever isn't in it has
 * no rank here, whatever they are in a room of their own.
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

/** What a guest who writes is here by themselves, and not by their name. */
const rankInRoom = ({ peerNameId: nameId, peerNickname: nickname }: Peer) =>
  memberUnderId({ nameId, nickname })?.rank ?? 0;

function addGreeting(conversation: Conversation): Conversation {
  model.room.privateLines.append(privateLocalLine(conversation.id, tr('conversation_greeting')));
  return conversation;
}

/** What the user has sent, and nobody has got yet, stays. */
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
