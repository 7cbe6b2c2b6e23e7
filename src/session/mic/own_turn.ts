import {
  hasPlace,
  type MicMute,
  NO_TURN,
  type OwnTurn,
  type PlaceAtMic,
  type SpeakingTurn,
  TURN_FLAGS,
} from '../../model/mic';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import { currentSession } from '../room_session';

/** How long the report that confirms a grant can take to arrive. */
const GRANT_GRACE_MS = 4500;
/** Reports from before the user left the mic can still arrive for this long. */
const LEAVE_GRACE_MS = 6000;
const TAKEN_GRACE_MS = 5000;
const MAX_GRACE_MS = 6000;
/** A user who has been off the mic for longer than this doesn't expect to be heard. */
const EXPECTED_TURN_MS = 6000;

/** The user's place according to the latest mic lists. */
interface Report {
  readonly type: 'reported';
  readonly place: 'speaking' | 'waiting' | 'none';
  readonly seat: number;
  readonly endsAt: number | null;
  /** Whether the report contained the speakers. Servers may omit them if they haven't changed. */
  readonly isWhole: boolean;
}

/** Everything that can change the user's turn. */
export type TurnEvent =
  | Report
  /** The user requests the mic, for the first time or again after a lost connection. */
  | { readonly type: 'asked' }
  | { readonly type: 'refused' }
  /** The request timed out. The server may have granted the mic nevertheless. */
  | { readonly type: 'unanswered' }
  | { readonly type: 'granted'; readonly seat: number }
  /** After a lost connection, the user waits for the mic again. */
  | { readonly type: 'queued' }
  | { readonly type: 'given back' }
  /** The server knows that the user has given the mic back. */
  | { readonly type: 'leave confirmed' }
  | { readonly type: 'taken' }
  | { readonly type: 'muted'; readonly why: MicMute | null }
  /** Sent regularly while the user has the mic or is waiting for it, to update `at`. */
  | { readonly type: 'still present' }
  /** The stay has ended. A user who returns later must not be heard until they request the mic. */
  | { readonly type: 'stay over' };

/** The state of the app at the time of an event. */
export interface TurnContext {
  readonly now: number;
  /** The id of the current connection. */
  readonly connection: string;
  /** Whether the user is in a private call. */
  readonly isInCall: boolean;
  readonly isInForeground: boolean;
}

/** The user's turn after an event. Only the user can unmute the microphone. */
export function nextTurn(turn: OwnTurn, event: TurnEvent, context: TurnContext): OwnTurn {
  const { muted } = turn;
  const { now, connection } = context;
  const { isWanted, isOnMic, isLeaving } = TURN_FLAGS[turn.stage];
  const at = isWanted ? now : turn.at;
  switch (event.type) {
    case 'reported':
      return turnAsReported(turn, event, context);
    case 'asked':
      // A turn that is already running stays as it is.
      return hasPlace(turn) ? turn : { ...turn, stage: 'asked', muted: null, at: now };
    case 'refused':
    case 'unanswered':
      if (!isWanted || hasPlace(turn)) return turn;
      return { ...turn, stage: 'off', at: event.type === 'refused' ? 0 : now };
    case 'granted':
      // The user may have left the mic in the meantime.
      return isWanted ? speaking(turn, event.seat, now + GRANT_GRACE_MS, context) : turn;
    case 'queued':
      return hasPlace(turn) ? { ...turn, stage: 'waiting', at: now, connection } : turn;
    case 'given back':
      return isLeaving ? turn : { stage: 'given back', muted, doubtfulUntil: 0, at };
    case 'leave confirmed':
      return isLeaving ? { ...turn, stage: 'off', doubtfulUntil: now + LEAVE_GRACE_MS } : turn;
    case 'taken':
      return { stage: 'off', muted, doubtfulUntil: now + TAKEN_GRACE_MS, at };
    case 'muted':
      return isOnMic ? { ...turn, muted: event.why } : turn;
    case 'still present':
      if (!hasPlace(turn) || turn.connection !== connection) return turn;
      return turn.stage === 'speaking'
        ? { ...turn, at: now, endsAt: remainingEnd(turn) }
        : { ...turn, at: now };
    case 'stay over':
      return NO_TURN;
  }
}

/** If the user can still speak after their time is up, the server doesn't enforce the limit, so it is ignored. */
const remainingEnd = ({ endsAt, at }: SpeakingTurn) =>
  endsAt !== null && endsAt < at ? null : endsAt;

/**
 * Applies a report, unless it may be older than the user's last action, or the user's place dates from the
 * previous connection.
 */
function turnAsReported(turn: OwnTurn, report: Report, context: TurnContext): OwnTurn {
  const { place, seat, endsAt, isWhole } = report;
  const { now, connection } = context;
  const isDoubtful = reportGraceMs(turn, now) > 0;
  const isPreviousConnection = hasPlace(turn) && turn.connection !== connection;
  const { isWanted, isOnMic, isLeaving } = TURN_FLAGS[turn.stage];
  const isExpected = isWanted || Math.abs(now - turn.at) < EXPECTED_TURN_MS;
  const muted = turn.muted ?? (isExpected ? null : 'at first');
  if (isLeaving) {
    // If a report omits the lists, `place` is read from the local ones, from which the user has already
    // been removed.
    return place === 'none' && isWhole ? { ...turn, stage: 'off' } : turn;
  }
  if (place === 'speaking') {
    if (isDoubtful && !hasPlace(turn)) return turn;
    return { ...speaking({ ...turn, muted }, seat, 0, context), endsAt };
  }
  // A user who is only in the queue may get the mic back immediately.
  if (isOnMic && (isDoubtful || isPreviousConnection)) return turn;
  if (place === 'waiting') {
    return { stage: 'waiting', muted, doubtfulUntil: 0, seat: 0, at: now, connection };
  }
  if (isPreviousConnection) return turn;
  if (hasPlace(turn)) return { stage: 'off', muted, doubtfulUntil: 0, at: now };
  return isWhole && isDoubtful ? { ...turn, doubtfulUntil: 0 } : turn;
}

/**
 * Puts the user on the mic. A turn that is already running stays as it is. A new one starts muted during a
 * private call or in the background, since the user may not know that the room would hear them.
 */
function speaking(
  turn: OwnTurn,
  seat: number,
  doubtfulUntil: number,
  context: TurnContext,
): SpeakingTurn {
  const { now: at, connection, isInCall, isInForeground } = context;
  let { muted } = turn;
  if (!TURN_FLAGS[turn.stage].isOnMic) {
    if (isInCall) muted ??= 'in a call';
    if (!isInForeground) muted ??= 'at first';
  }
  return { stage: 'speaking', muted, doubtfulUntil, seat, at, connection, endsAt: null };
}

/**
 * For how much longer reports that contradict the turn are ignored. If more than the maximum is left, the
 * clock was set back.
 */
export function reportGraceMs({ doubtfulUntil }: OwnTurn, now: number): number {
  const left = doubtfulUntil - now;
  return left > MAX_GRACE_MS ? 0 : Math.max(left, 0);
}

export function changeTurn(event: TurnEvent): void {
  const { room } = model;
  room.ownTurn = nextTurn(room.ownTurn, event, {
    now: platform.clock.now(),
    connection: currentSession()?.id ?? '',
    isInCall: room.calledMember !== 0,
    isInForeground: model.isAppInForeground,
  });
}

/** Whether the user's place dates from the previous connection, and isn't confirmed over the current one yet. */
export function isFromLastConnection(turn: OwnTurn): turn is PlaceAtMic {
  return hasPlace(turn) && turn.connection !== currentSession()?.id;
}

/** Whether the user is on the mic over the current connection. */
export function isMicConnected(): boolean {
  const { isOnMic, ownTurn } = model.room;
  return isOnMic && !currentSession()?.isPossiblyLost && !isFromLastConnection(ownTurn);
}
