import { model } from '../model/model';
import type { Timer } from '../platform/clock';
import { describeError } from '../remote/failures';
import { perOwner } from './per_owner';
import { connectedSession, currentSession, type RoomSession } from './room_session';

const FOLLOW_UP_DELAYS_MS = [350, 1200, 2500];

/**
 * The pause after a member list grows with the number of members. So when a whole room reconnects, each
 * phone requests the list only a few times, not once for every member.
 */
const PAUSE_PER_MEMBER_MS = 60;
const MAX_PAUSE_MS = 5000;

interface RefreshState {
  running: boolean;
  /** The timer for the pause after a member list; null outside the pause. */
  pause: Timer | null;
  /** The latest request that was made while another one was running or during the pause. */
  next: { readonly reason: string; readonly roomNumber: string } | null;
  scheduled: Timer[];
}

const refreshStates = perOwner<RoomSession, RefreshState>(() => ({
  running: false,
  pause: null,
  next: null,
  scheduled: [],
}));

/** Delays the next request for the member list. Call this whenever a list arrives, requested or not. */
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
 * Requests the member list. The reply is handled like every other list from the server. Requests that
 * are made while one is running, or soon after a list, are combined into one.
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
 * Requests the member list immediately and a few more times soon after, since lists and events can
 * overtake each other. A new call replaces the earlier schedule: a list that includes the latest change
 * includes all of them.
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
