import type { Look } from './look';
import type { Nickname } from './nicknames';

/** What one line of a chat has, whatever it tells. */
interface LineBase {
  /** Tells lines apart for as long as the app runs; lists are keyed by it. */
  readonly key: number;
  /** In epoch milliseconds; 0 for a line that shows none. */
  readonly time: number;
}

/** A photo, video or sticker that somebody sent. */
export interface Media {
  readonly kind: 'photo' | 'video' | 'sticker';
  readonly url: string;
  readonly thumbnailUrl: string;
  /** Of a sticker, "" when unknown. */
  readonly id: string;
  readonly title: string;
  readonly durationMs: number;
}

/** The message that a line answers. */
export interface Reply {
  readonly name: Nickname;
  readonly text: string;
}

/** What a member wrote. */
interface MessageContent {
  readonly sender: Nickname;
  /** As the server writes it; "" where it hasn't told. */
  readonly writtenSender: string;
  /** How they looked then, as far as it was told. */
  readonly look: Look;
  /** "#RRGGBB" */
  readonly textColor: string;
  /** Markup of the wire. */
  readonly body: string;
  readonly media: Media | null;
  readonly reply: Reply | null;
}

/** A member's message in the public chat. */
export interface PublicMessage extends LineBase, MessageContent {
  readonly kind: 'message';
  /** 0 where the server didn't tell it. */
  readonly senderId: number;
  /** The server's id, "" without one. */
  readonly messageId: string;
}

/** What became of an own private message. */
export type Delivery =
  /** What waits goes out when the connection is back. */
  | { readonly state: 'waiting' | 'sending' | 'sent' | 'delivered' | 'read' }
  /** It can't go out yet, and is tried again; with the reason in words for the user. */
  | { readonly state: 'held'; readonly reason: string }
  /** The server has not answered, time and again. */
  | { readonly state: 'unanswered' }
  /** With the reason, too. */
  | { readonly state: 'failed'; readonly reason: string };

/**
 * By which a server knows a private message, just as it told it: it may be longer than JavaScript's numbers, or a
 * text. 0 until it is known.
 */
export type MessageNumber = number | bigint | string;

/** What all lines of private conversations have. */
interface PrivateLineBase extends LineBase {
  readonly conversationId: number;
  /** It is news to the user, who has not looked since it came. */
  readonly isUnseen: boolean;
}

/** A private message, with whomever. Its conversation knows how the peer looks. */
export interface PrivateMessage extends PrivateLineBase, MessageContent {
  readonly kind: 'message';
  readonly messageId: MessageNumber;
  /** What the client of its writer has named it, by which it is recognised when it comes again. */
  readonly clientId: string;
  /** null for messages of others. */
  readonly delivery: Delivery | null;
  /** Its writer has heard that the user read it. */
  readonly isReadTold: boolean;
}

/** An own private message until the server has taken it, as it goes out to the peer of its conversation. */
export interface OutgoingMessage {
  /** Of its line, and what the server and the receiver know it by when it comes twice. */
  readonly clientMsgId: string;
  readonly roomNo: string;
  readonly text: string;
  /** The id that its peer had when the user wanted it sent: a guest with another one may be somebody else. */
  readonly peerNameId?: number;
  /** Of a photo. */
  readonly messageType?: string;
  readonly mediaKind?: string;
  readonly mediaUrl?: string;
  readonly legacyType?: string;
  /** Its style, and what it answers. */
  readonly extra?: Readonly<Record<string, unknown>>;
}

/** What the app itself says here, such as that the chat was emptied. */
interface LocalLine extends LineBase {
  readonly kind: 'local';
  readonly body: string;
}

export interface PrivateLocalLine extends PrivateLineBase, LocalLine {}

/** The room's greeting for who enters. */
interface WelcomeLine extends LineBase {
  readonly kind: 'welcome';
  readonly body: string;
}

/** Somebody came or left. */
export interface PresenceLine extends LineBase {
  readonly kind: 'arrival' | 'departure';
  readonly actor: Nickname;
  /** How many the line stands for beside them. */
  readonly others: number;
}

/** What the room tells of who did what, "" for who is unknown. The body is markup. */
export interface RoomEventLine extends LineBase {
  readonly kind: 'roomEvent' | 'cleared';
  readonly body: string;
  readonly actor: Nickname;
  readonly target: Nickname;
  /** All for whom the line stands, where it names one of several. */
  readonly people: readonly Nickname[];
  /** It tells of the connection, which is said also to who wants no lines of the room. */
  readonly isEssential: boolean;
}

/** What is addressed to people and must not be overlooked. The body is markup. */
export interface NoticeLine extends LineBase {
  readonly kind: 'announcement' | 'warning';
  readonly body: string;
  readonly media: Media | null;
  /** The server's id where a member wrote it as a message, else "". */
  readonly messageId: string;
  readonly actor: Nickname;
  /** At that time, 0 when unknown. */
  readonly actorRank: number;
  readonly forAdmins: boolean;
}

/** Somebody gave a gift to a member, or to the room. */
export interface GiftLine extends LineBase {
  readonly kind: 'gift';
  readonly actor: Nickname;
  readonly gift: {
    readonly code: string;
    /** 0 when not told. */
    readonly coins: number;
    readonly toRoom: boolean;
    /** "" for the room. */
    readonly receiver: Nickname;
  };
}

/** One line of the room's public chat. Lines never change: a change is a new line in the old place. */
export type PublicLine =
  PublicMessage | LocalLine | WelcomeLine | PresenceLine | RoomEventLine | NoticeLine | GiftLine;

/** One line of any private conversation in this room. */
export type PrivateLine = PrivateMessage | PrivateLocalLine;

let lastKey = 0;

export function newLineKey(): number {
  lastKey += 1;
  return lastKey;
}
