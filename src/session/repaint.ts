import { model } from '../model/model';
import type { RoomState } from '../model/room_state';
import { platform } from '../platform/platform';
import { memory } from './memory';

const MEMBERS_MS = 60;

/** Draws the current room once for all changes until then, however often it is called. */
function joined(wait: (draw: () => void) => void, draw: (room: RoomState) => void): () => void {
  const repaint = memory<RoomState, { isDue: boolean }>(() => ({ isDue: false }));
  return () => {
    const { room } = model;
    const next = repaint(room);
    if (next.isDue) return;
    next.isDue = true;
    wait(() => {
      next.isDue = false;
      draw(room);
    });
  };
}

/** Redraws the members, the mic and the marks beside the names. */
export const repaintMembers = joined(
  (draw) => platform.clock.after(MEMBERS_MS, draw),
  ({ members }) => members.repaint(),
);

/**
 * Redraws the public timeline, after the current messages have been handled. The timeline itself
 * sees to it that a rush of lines leaves time for other work.
 */
export const repaintChat = joined(queueMicrotask, ({ publicLines }) => publicLines.repaint());
