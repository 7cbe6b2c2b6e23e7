let openScreen: object | null = null;

/** The room's screen is open from now on, until the function is called. */
export function openRoomScreen(): () => void {
  const screen = {};
  openScreen = screen;
  return () => {
    if (openScreen === screen) openScreen = null;
  };
}

/** Whether what the room says can be seen. */
export function isRoomScreenOpen(): boolean {
  return openScreen !== null;
}
