import type { Reply } from './lines';
import { type Look, UNKNOWN_LOOK } from './look';
import { asNickname, type Nickname } from './nicknames';

/** Whom a private conversation is with; `session/members/peers` knows who that is. */
export interface Peer {
  /** 0 where the server didn't tell it. That of a guest is the last one that they had. */
  readonly peerNameId: number;
  readonly peerNickname: Nickname;
}

/**
 * A private conversation, with the look that its peer last had in the room; the first record stands for the
 * public room.
 */
export interface Conversation extends Peer, Look {
  readonly id: number;
  /** Of the last message. */
  readonly preview: string;
  readonly isPrivate: boolean;
  readonly isUnread: boolean;
}

/** What the user is writing in a conversation. */
export interface Draft {
  readonly text: string;
  readonly reply: Reply | null;
  /** The smiles that were picked for the text and not typed; undefined where that isn't known. */
  readonly picked?: readonly number[] | undefined;
}

/** A text for everybody that the user has sent, and that nobody is known to have read. */
export interface UnsaidText extends Draft {
  /** The server has not answered yet. */
  readonly isUnderWay: boolean;
}

/** The id of the public room among the conversations. */
export const PUBLIC_ROOM = 0;

export function publicRoom(): Conversation {
  return {
    ...UNKNOWN_LOOK,
    id: PUBLIC_ROOM,
    peerNickname: asNickname('All'),
    peerNameId: 0,
    preview: 'Back to public',
    isPrivate: false,
    isUnread: false,
  };
}
