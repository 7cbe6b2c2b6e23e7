import { model } from '../model/model';
import type { Timer } from '../platform/clock';
import { describeError } from '../remote/failures';
import { memory } from './memory';
import { connectedSession, currentSession, type RoomSession } from './room_session';

const LATER_MS = [350, 1200, 2500];

interface Requests {
  running: boolean;
  /** The newest question that came while another was running. */
  next: { readonly reason: string; readonly roomNo: string } | null;
  scheduled: Timer[];
}

const requests = memory<RoomSession, Requests>(() => ({
  running: false,
  next: null,
  scheduled: [],
}));

function isOtherRoom(roomNo: string): boolean {
  const current = model.room.RoomNo.trim();
  return current !== '' && current !== roomNo;
}

/**
 * Asks the server who is in the room. The answer reaches the member list like every list that the
 * server sends. Questions that come while one is running become one more.
 */
export async function refreshPresenceFromServer(reason: string, roomNo = ''): Promise<boolean> {
  const room = roomNo.trim() || model.room.RoomNo.trim();
  const session = connectedSession();
  if (room === '' || isOtherRoom(room) || !session) return false;
  const asking = requests(session);
  if (asking.running) {
    asking.next = { reason, roomNo: room };
    return true;
  }
  asking.running = true;
  try {
    await session.transport.presenceGet(room);
  } catch (error) {
    if (session.isCurrent) {
      console.debug(`[Kestro V2] PRESENCE_GET failed reason=${reason} err=${describeError(error)}`);
    }
    return false;
  } finally {
    asking.running = false;
    const { next } = asking;
    asking.next = null;
    if (next && session.isCurrent) {
      void refreshPresenceFromServer(`coalesced_${next.reason}`, next.roomNo);
    }
  }
  return connectedSession() === session;
}

/**
 * Asks now and some more times soon, since lists and events can overtake each other. Each change
 * starts this anew: a list that answers the last one answers them all.
 */
export function schedulePresenceRefresh(roomNo = ''): void {
  const room = roomNo.trim() || model.room.RoomNo.trim();
  const session = currentSession();
  if (room === '' || !session) return;
  const asking = requests(session);
  for (const timer of asking.scheduled) timer.cancel();
  asking.scheduled = LATER_MS.map((milliseconds) =>
    session.scope.after(
      milliseconds,
      () => void refreshPresenceFromServer(`transition_${milliseconds}ms`, room),
    ),
  );
  void refreshPresenceFromServer('transition_immediate', room);
}
