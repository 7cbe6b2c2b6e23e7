/** A private conversation with the member of one nickname; the first stands for the public room. */
export interface Conversation {
  readonly id: number;
  peerNickname: string;
  /** Of whom the user writes with, also while they are away; 0 until known. */
  peerNameId: number;
  avatarIcon: string;
  /** Of the last message. */
  preview: string;
  readonly isPrivate: boolean;
  isUnread: boolean;
}

/** The id of the public room among the conversations. */
export const PUBLIC_ROOM = 0;

export function publicRoom(): Conversation {
  return {
    id: PUBLIC_ROOM,
    peerNickname: 'All',
    peerNameId: 0,
    avatarIcon: '0',
    preview: 'Back to public',
    isPrivate: false,
    isUnread: false,
  };
}
