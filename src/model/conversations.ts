import type { Reply } from './lines';
import { type Look, UNKNOWN_LOOK } from './look';
import { asNickname, type Nickname } from './nicknames';

/**
 * The other person in a private conversation. To find them among the members of the room, use
 * `session/members/peers`.
 */
export interface Peer {
  /** 0 if the server didn't send it. For a guest, their last known id. */
  readonly peerNameId: number;
  readonly peerNickname: Nickname;
}

/**
 * A private conversation, with the peer's last known appearance in the room. The first record in
 * the list of conversations stands for the public chat.
 */
export interface Conversation extends Peer, Look {
  readonly id: number;
  /** The last message as a single line of text, or the kind of its media. */
  readonly preview: string;
  readonly isPrivate: boolean;
  readonly isUnread: boolean;
}

/** The unsent text of a conversation. */
export interface Draft {
  readonly text: string;
  readonly reply: Reply | null;
  /** The ids of the smiles that were picked from the panel instead of typed; undefined if that isn't known. */
  readonly picked?: readonly number[] | undefined;
}

/** A public message from the user that hasn't appeared in the chat yet, or that wasn't accepted. */
export interface UnconfirmedText extends Draft {
  /** Whether the server's reply is still pending. */
  readonly isUnderWay: boolean;
}

/** The conversation id of the public chat. */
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
