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

/** A report that confirms the grant comes by then. */
const GRANT_GRACE_MS = 4500;
/** Reports from before the user has left may come until then. */
const LEAVE_GRACE_MS = 6000;
const TAKEN_GRACE_MS = 5000;
const MAX_GRACE_MS = 6000;
/** Who has been off the mic for longer doesn't expect to be heard. */
const EXPECTED_TURN_MS = 6000;

/** What the newest lists say of the user. */
interface Report {
  readonly type: 'reported';
  readonly place: 'speaking' | 'waiting' | 'none';
  readonly seat: number;
  readonly endsAt: number | null;
  /** Whether the server has listed who speaks, and not left that out as unchanged. */
  readonly isWhole: boolean;
}

/** All that can happen to the user's turn. */
export type TurnEvent =
  | Report
  /** They want the mic, or have it again after a lost connection. */
  | { readonly type: 'asked' }
  | { readonly type: 'refused' }
  /** They may have been given it all the same. */
  | { readonly type: 'unanswered' }
  | { readonly type: 'granted'; readonly seat: number }
  /** After a lost connection they wait for it again. */
  | { readonly type: 'queued' }
  | { readonly type: 'given back' }
  /** The server knows that they have given it back. */
  | { readonly type: 'heard' }
  | { readonly type: 'taken' }
  | { readonly type: 'muted'; readonly why: MicMute | null }
  /** They still have what they had. */
  | { readonly type: 'noted' }
  /** Who comes back by their own wish doesn't speak before they want to. */
  | { readonly type: 'stay over' };

/** What counts when it happens. */
export interface Moment {
  readonly now: number;
  /** The id of the current connection. */
  readonly connection: string;
  /** In a private call. */
  readonly isAlone: boolean;
  readonly isSeen: boolean;
}

/** How the user stands with the mic after this. No event but their own wish opens a muted microphone. */
export function turnAfter(turn: OwnTurn, event: TurnEvent, moment: Moment): OwnTurn {
  const { muted } = turn;
  const { now, connection } = moment;
  const { isWanted, isOnMic, isLeaving } = TURN_FLAGS[turn.stage];
  const at = isWanted ? now : turn.at;
  switch (event.type) {
    case 'reported':
      return turnAsReported(turn, event, moment);
    case 'asked':
      // A turn that goes on does so as it was.
      return hasPlace(turn) ? turn : { ...turn, stage: 'asked', muted: null, at: now };
    case 'refused':
    case 'unanswered':
      if (!isWanted || hasPlace(turn)) return turn;
      return { ...turn, stage: 'off', at: event.type === 'refused' ? 0 : now };
    case 'granted':
      // They may have left meanwhile.
      return isWanted ? speaking(turn, event.seat, now + GRANT_GRACE_MS, moment) : turn;
    case 'queued':
      return hasPlace(turn) ? { ...turn, stage: 'waiting', at: now, connection } : turn;
    case 'given back':
      return isLeaving ? turn : { stage: 'given back', muted, doubtfulUntil: 0, at };
    case 'heard':
      return isLeaving ? { ...turn, stage: 'off', doubtfulUntil: now + LEAVE_GRACE_MS } : turn;
    case 'taken':
      return { stage: 'off', muted, doubtfulUntil: now + TAKEN_GRACE_MS, at };
    case 'muted':
      return isOnMic ? { ...turn, muted: event.why } : turn;
    case 'noted':
      if (!hasPlace(turn) || turn.connection !== connection) return turn;
      return turn.stage === 'speaking'
        ? { ...turn, at: now, endsAt: remainingEnd(turn) }
        : { ...turn, at: now };
    case 'stay over':
      return NO_TURN;
  }
}

/** Whoever speaks on beyond their time is let. */
const remainingEnd = ({ endsAt, at }: SpeakingTurn) =>
  endsAt !== null && endsAt < at ? null : endsAt;

/** Reports count, unless they may be older than what the user has done, or the connection over which they had it. */
function turnAsReported(turn: OwnTurn, report: Report, moment: Moment): OwnTurn {
  const { place, seat, endsAt, isWhole } = report;
  const { now, connection } = moment;
  const isDoubtful = reportGraceMs(turn, now) > 0;
  const isPreviousConnection = hasPlace(turn) && turn.connection !== connection;
  const { isWanted, isOnMic, isLeaving } = TURN_FLAGS[turn.stage];
  const isExpected = isWanted || Math.abs(now - turn.at) < EXPECTED_TURN_MS;
  const muted = turn.muted ?? (isExpected ? null : 'at first');
  if (isLeaving) {
    // Lists that are left out are those out of which the user was taken here.
    return place === 'none' && isWhole ? { ...turn, stage: 'off' } : turn;
  }
  if (place === 'speaking') {
    if (isDoubtful && !hasPlace(turn)) return turn;
    return { ...speaking({ ...turn, muted }, seat, 0, moment), endsAt };
  }
  // A place in the queue may bring the mic back at once.
  if (isOnMic && (isDoubtful || isPreviousConnection)) return turn;
  if (place === 'waiting') {
    return { stage: 'waiting', muted, doubtfulUntil: 0, seat: 0, at: now, connection };
  }
  if (isPreviousConnection) return turn;
  if (hasPlace(turn)) return { stage: 'off', muted, doubtfulUntil: 0, at: now };
  return isWhole && isDoubtful ? { ...turn, doubtfulUntil: 0 } : turn;
}

/**
 * One that goes on does so as it was; one that begins during a private call, or while the user doesn't look, begins
 * muted: they may not know that the room would hear them.
 */
function speaking(
  turn: OwnTurn,
  seat: number,
  doubtfulUntil: number,
  moment: Moment,
): SpeakingTurn {
  const { now: at, connection, isAlone, isSeen } = moment;
  let { muted } = turn;
  if (!TURN_FLAGS[turn.stage].isOnMic) {
    if (isAlone) muted ??= 'in a call';
    if (!isSeen) muted ??= 'at first';
  }
  return { stage: 'speaking', muted, doubtfulUntil, seat, at, connection, endsAt: null };
}

/** For how long reports that say otherwise don't count. More can't be left: the clock was set back. */
export function reportGraceMs({ doubtfulUntil }: OwnTurn, now: number): number {
  const left = doubtfulUntil - now;
  return left > MAX_GRACE_MS ? 0 : Math.max(left, 0);
}

export function changeTurn(event: TurnEvent): void {
  const { room } = model;
  room.ownTurn = turnAfter(room.ownTurn, event, {
    now: platform.clock.now(),
    connection: currentSession()?.id ?? '',
    isAlone: room.calledMember !== 0,
    isSeen: model.isAppInForeground,
  });
}

/** Whether the user had it over the last connection, and nobody has said yet whether they still do. */
export function isOfLastConnection(turn: OwnTurn): turn is PlaceAtMic {
  return hasPlace(turn) && turn.connection !== currentSession()?.id;
}

/** Whether the current connection has the user on the mic. */
export function isMicConnected(): boolean {
  const { isOnMic, ownTurn } = model.room;
  return isOnMic && !currentSession()?.isCutOff && !isOfLastConnection(ownTurn);
}
