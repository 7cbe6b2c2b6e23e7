import type { Look } from './look';
import type { Nickname } from './nicknames';

/** The fields that all chat lines have in common. */
interface LineBase {
  /** Unique while the app is running; used as the React key. */
  readonly key: number;
  /** Epoch milliseconds; 0 for a line without a time. */
  readonly time: number;
}

/** A photo, video or sticker in a message. */
export interface Media {
  readonly kind: 'photo' | 'video' | 'sticker';
  readonly url: string;
  readonly thumbnailUrl: string;
  /** The sticker's id; "" if unknown, and for photos and videos. */
  readonly id: string;
  readonly title: string;
  readonly durationMs: number;
}

/** The quoted message that a line replies to. */
export interface Reply {
  readonly name: Nickname;
  readonly text: string;
}

/** The fields that public and private messages have in common. */
interface MessageContent {
  readonly sender: Nickname;
  /** The sender's name as the server writes it; "" if it didn't send one. */
  readonly writtenSender: string;
  /** The sender's appearance when they sent the message, as far as the server reported it. */
  readonly look: Look;
  /** "#RRGGBB" */
  readonly textColor: string;
  /** HTML, possibly written by other people. `parseMarkup` reduces it to what may be displayed. */
  readonly body: string;
  readonly media: Media | null;
  readonly reply: Reply | null;
}

/** A member's message in the public chat. */
export interface PublicMessage extends LineBase, MessageContent {
  readonly kind: 'message';
  /** 0 if unknown. */
  readonly senderId: number;
  /** The id assigned by the server; "" if there is none. */
  readonly messageId: string;
}

/** The delivery state of the user's own private message. */
export type Delivery =
  /** `waiting` messages are sent as soon as the connection is restored. */
  | { readonly state: 'waiting' | 'sending' | 'sent' | 'delivered' | 'read' }
  /** Temporarily rejected; retried automatically. `reason` is shown to the user. */
  | { readonly state: 'held'; readonly reason: string }
  /** It isn't known whether the message arrived, for example after several attempts without a reply. */
  | { readonly state: 'unanswered' }
  /** Permanently rejected. `reason` is shown to the user. */
  | { readonly state: 'failed'; readonly reason: string };

/**
 * The server's id for a private message, in its original type: it can be a string, or too large for
 * a JavaScript number. 0 until it is known.
 */
export type PrivateMessageId = number | bigint | string;

/** The fields that all lines of private conversations have in common. */
interface PrivateLineBase extends LineBase {
  readonly conversationId: number;
  /** Whether the user hasn't seen the line yet. */
  readonly isUnseen: boolean;
}

/** A private message from or to the user. The peer's appearance is stored in the conversation. */
export interface PrivateMessage extends PrivateLineBase, MessageContent {
  readonly kind: 'message';
  readonly messageId: PrivateMessageId;
  /** An id assigned by the sender's app, used to detect duplicates if the message arrives twice. */
  readonly clientId: string;
  /** null for received messages. */
  readonly delivery: Delivery | null;
  /** Whether the sender has been notified that the user read the message. */
  readonly isReadTold: boolean;
}

/** A private message from the user that the server hasn't accepted yet. */
export interface OutgoingMessage {
  /** The `clientId` of the message's line. The server and the recipient use it to detect duplicates. */
  readonly clientMsgId: string;
  readonly roomNo: string;
  readonly text: string;
  /** The peer's id when the user sent the message: a guest with a different id may be somebody else. */
  readonly peerNameId?: number;
  /** Set for photos only, like the next three fields. */
  readonly messageType?: string;
  readonly mediaKind?: string;
  readonly mediaUrl?: string;
  readonly legacyType?: string;
  /** The text style and the quoted message. */
  readonly extra?: Readonly<Record<string, unknown>>;
}

/** A line written by the app itself, for example when the chat was cleared. */
interface LocalLine extends LineBase {
  readonly kind: 'local';
  readonly body: string;
}

export interface PrivateLocalLine extends PrivateLineBase, LocalLine {}

/** The room's welcome message, shown to people who enter. */
interface WelcomeLine extends LineBase {
  readonly kind: 'welcome';
  readonly body: string;
}

/** Somebody entered or left the room. */
export interface PresenceLine extends LineBase {
  readonly kind: 'arrival' | 'departure';
  readonly actor: Nickname;
  /** The number of people that the line counts in addition to `actor`. */
  readonly others: number;
}

/**
 * Reports an event in the room, or one that concerns the user's own connection or microphone. `actor` has
 * caused it and `target` is affected; "" if unknown. The body is HTML.
 */
export interface RoomEventLine extends LineBase {
  readonly kind: 'roomEvent' | 'cleared';
  readonly body: string;
  readonly actor: Nickname;
  readonly target: Nickname;
  /** If the line stands for several people but names only one, the nicknames of all of them; otherwise empty. */
  readonly groupedNicknames: readonly Nickname[];
  /**
   * Whether the line concerns the user directly, such as a restored connection or a problem with
   * their microphone. Such lines are shown even if room events are hidden.
   */
  readonly isEssential: boolean;
}

/** An announcement or warning, which the recipients must not overlook. The body is HTML. */
export interface HighlightedLine extends LineBase {
  readonly kind: 'announcement' | 'warning';
  readonly body: string;
  readonly media: Media | null;
  /** The server's id if the line was sent as a chat message, otherwise "". */
  readonly messageId: string;
  readonly actor: Nickname;
  /** The actor's rank when the line was sent; 0 if unknown. */
  readonly actorRank: number;
  readonly forAdmins: boolean;
}

/** A gift from somebody to a member or to the room. */
export interface GiftLine extends LineBase {
  readonly kind: 'gift';
  readonly actor: Nickname;
  readonly gift: {
    readonly code: string;
    /** 0 if unknown. */
    readonly coins: number;
    readonly toRoom: boolean;
    /** "" if the gift is for the room. */
    readonly receiver: Nickname;
  };
}

/**
 * A line of the public chat. Lines are immutable: to change a line, replace it with a new one in
 * the same position.
 */
export type PublicLine =
  | PublicMessage
  | LocalLine
  | WelcomeLine
  | PresenceLine
  | RoomEventLine
  | HighlightedLine
  | GiftLine;

/** A line of any private conversation in this room. */
export type PrivateLine = PrivateMessage | PrivateLocalLine;

let lastKey = 0;

export function newLineKey(): number {
  lastKey += 1;
  return lastKey;
}
