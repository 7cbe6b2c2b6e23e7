let current: object | null = null;

/** The room's screen is open from now on, until the function is called. */
export function openRoomScreen(): () => void {
  const screen = {};
  current = screen;
  return () => {
    if (current === screen) current = null;
  };
}

/** Whether what the room says can be seen. */
export function isRoomScreenOpen(): boolean {
  return current !== null;
}
