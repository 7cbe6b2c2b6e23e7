import { model } from '../model/model';
import type { Timer } from '../platform/clock';
import { describeError } from '../remote/failures';
import { perOwner } from './per_owner';
import { connectedSession, currentSession, type RoomSession } from './room_session';

const FOLLOW_UP_DELAYS_MS = [350, 1200, 2500];

/**
 * After each list, the next question waits the longer the more members it names: when a whole room comes
 * back, each phone asks a few times and not once for everybody.
 */
const PAUSE_PER_MEMBER_MS = 60;
const MAX_PAUSE_MS = 5000;

interface RefreshState {
  running: boolean;
  /** Runs after a list. */
  pause: Timer | null;
  /** The newest question that came while another or the pause was running. */
  next: { readonly reason: string; readonly roomNumber: string } | null;
  scheduled: Timer[];
}

const refreshStates = perOwner<RoomSession, RefreshState>(() => ({
  running: false,
  pause: null,
  next: null,
  scheduled: [],
}));

/** The server has told who is there, asked or not. */
export function pauseAfterList(session: RoomSession): void {
  const { size } = model.room.members;
  const state = refreshStates(session);
  state.pause?.cancel();
  state.pause = session.scope.after(Math.min(size * PAUSE_PER_MEMBER_MS, MAX_PAUSE_MS), () => {
    state.pause = null;
    sendQueued(session);
  });
}

function isOtherRoom(roomNumber: string): boolean {
  const current = model.room.number.trim();
  return current !== '' && current !== roomNumber;
}

/**
 * Asks the server who is in the room. The answer reaches the member list like every list that the
 * server sends. Questions that come while one is running, or soon after a list, become one more.
 */
export async function refreshPresence(reason: string, roomNumber = ''): Promise<void> {
  const room = roomNumber.trim() || model.room.number.trim();
  const session = connectedSession();
  if (room === '' || isOtherRoom(room) || !session) return;
  const state = refreshStates(session);
  if (state.running || state.pause) {
    state.next = { reason, roomNumber: room };
    return;
  }
  state.running = true;
  try {
    await session.transport.presenceGet(room);
    pauseAfterList(session);
  } catch (error) {
    if (session.isCurrent) {
      console.debug(`[Kestro V2] PRESENCE_GET failed reason=${reason} err=${describeError(error)}`);
    }
  } finally {
    state.running = false;
    if (!state.pause) sendQueued(session);
  }
}

function sendQueued(session: RoomSession): void {
  const state = refreshStates(session);
  const { next } = state;
  state.next = null;
  if (next && session.isCurrent) {
    void refreshPresence(`coalesced_${next.reason}`, next.roomNumber);
  }
}

/**
 * Asks now and some more times soon, since lists and events can overtake each other. Each change
 * starts this anew: a list that answers the last one answers them all.
 */
export function schedulePresenceRefresh(roomNumber = ''): void {
  const room = roomNumber.trim() || model.room.number.trim();
  const session = currentSession();
  if (room === '' || !session) return;
  const state = refreshStates(session);
  for (const timer of state.scheduled) timer.cancel();
  state.scheduled = FOLLOW_UP_DELAYS_MS.map((milliseconds) =>
    session.scope.after(
      milliseconds,
      () => void refreshPresence(`transition_${milliseconds}ms`, room),
    ),
  );
  void refreshPresence('transition_immediate', room);
}
