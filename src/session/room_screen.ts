let openScreen: object | null = null;

/** Marks the room's screen as open until the returned function is called. */
export function openRoomScreen(): () => void {
  const screen = {};
  openScreen = screen;
  return () => {
    if (openScreen === screen) openScreen = null;
  };
}

export function isRoomScreenOpen(): boolean {
  return openScreen !== null;
}
