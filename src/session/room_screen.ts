/** A private message on its way into its conversation. */
export interface IncomingPrivateLine {
  readonly peerNickname: string;
  readonly senderName: string;
  readonly body: string;
  readonly preview: string;
  readonly textColor: string;
  readonly colorType: string;
  readonly fileType: string;
  readonly icon: string;
  readonly imageUrl: string;
  readonly tag: string;
  readonly entryType: 'chat' | 'VideoP';
}

/** What the session tells the room screen, which registers itself while it is open. */
export interface RoomScreen {
  /** The members, the mic or somebody's marks changed. */
  UpdateUser(): void;
  /** The public timeline changed. */
  UpdateChat(): void;
  /** The private conversation on screen changed. */
  UpdatePrivate(): void;
  /** Opens the private conversation with this member; without one, it begins one. */
  OpenPrvt(peerNickname: string, icon: string): void;
  appendPrivateLocal(line: IncomingPrivateLine): void;
  /** Binds the server's id to the row written here under the client id; false without such a row. */
  bindPrivateServerMessageId(clientId: string, serverId: number): boolean;
  updatePrivateMessageStatuses(ids: readonly number[], status: string): void;
  /** The peer of the conversation on screen, "" while the public chat shows. */
  currentPrivatePeer(): string;
}

let current: RoomScreen | null = null;

export function registerRoomScreen(screen: RoomScreen): () => void {
  current = screen;
  return () => {
    if (current === screen) current = null;
  };
}

/** The room screen while it is open. */
export function roomScreen(): RoomScreen | null {
  return current;
}
