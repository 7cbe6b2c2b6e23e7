import { roomScreen } from './room_screen';

/** Runs once after the current messages have been handled, however often it is called. */
function afterwards(run: () => void): () => void {
  let isDue = false;
  return () => {
    if (isDue) return;
    isDue = true;
    queueMicrotask(() => {
      isDue = false;
      run();
    });
  };
}

/** Redraws the members, the mic and the marks beside the names. */
export const repaintMembers = afterwards(() => roomScreen()?.repaintMembers());

/** Redraws the public timeline. */
export const repaintChat = afterwards(() => roomScreen()?.repaintChat());
