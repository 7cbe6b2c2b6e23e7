/** What the session asks of the room screen, which registers itself while it is open. */
export interface RoomScreen {
  /** The members, the mic or somebody's marks changed. */
  repaintMembers(): void;
  /** The public timeline changed. */
  repaintChat(): void;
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
