import type { Reply } from './lines';
import { type Look, UNKNOWN_LOOK } from './look';
import { asNickname, type Nickname } from './nicknames';

/** The other person in a private conversation. `session/members/peers` finds out who that is now. */
export interface Peer {
  /** 0 if the server didn't send it. For a guest, their last known id. */
  readonly peerNameId: number;
  readonly peerNickname: Nickname;
}

/**
 * A private conversation, with its peer's last known look in the room. The first record stands for
 * the public chat.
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
  /** The smiles in the text that were chosen from the panel, not typed; undefined if that isn't known. */
  readonly picked?: readonly number[] | undefined;
}

/** A public message that the user has sent and that hasn't appeared in the chat yet, or wasn't accepted. */
export interface UnconfirmedText extends Draft {
  /** The server has not replied yet. */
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
