import { model } from '../../model/model';
import { sleep, timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import type { Outcome } from '../../remote/outcome';
import { untilReady } from '../requests';
import type { RoomSession } from '../room_session';
import {
  giveUpMic,
  isOwnMicActive,
  leaveMic,
  requestMic,
  sayOfMic,
  takeSeat,
} from './mic_requests';
import { isInQueue, playTurn } from './mic_state';
import { roomVoice } from './room_voice';

/** Whoever was away for longer has stopped talking, and is not heard without having asked for it. */
const LONGEST_ABSENCE_MS = 120_000;
/** How exactly it is known when the user last spoke, or waited. */
const NOTE_MS = 20_000;
/** By then a room has told who speaks. */
const FIRST_REPORT_MS = 3000;
/** A mic that is given back has reached the next one by then. */
const HANDOVER_MS = 1000;

/**
 * Brings what the user has done at the mic to a new connection: they have given it back, or they speak, or
 * wait for it. Then a server that was restarted, or took them for gone, is asked for the mic again.
 */
export async function resumeTurn(session: RoomSession): Promise<void> {
  const { room } = model;
  const { number, ownTurn: turn } = room;
  session.scope.every(NOTE_MS, noteTime);
  if (room.isMicEndUntold) return leaveMic(number);
  if (!turn) return;
  const isOver = () => !session.isCurrent || !room.ownTurn || isOwnMicActive();
  const isLate = timeSince(platform.clock, turn.at) > LONGEST_ABSENCE_MS;
  // After a restart all come back at once, and whoever spoke is not to find the mic taken.
  if (isLate || turn.isWaiting) {
    await sleep(platform.clock, FIRST_REPORT_MS);
    if (isOver()) return;
  }
  const ask = async (): Promise<Outcome> => {
    if (isOver()) return { status: 'notConnected' };
    return turn.seat > 0 ? takeSeat(number, turn.seat) : requestMic(number);
  };
  const isGiven = !isLate && (await untilReady(ask)).status === 'done';
  if (isOver()) return;
  const hasPlace = isGiven || isInQueue();
  if (turn.isWaiting) return hasPlace ? undefined : giveUpMic('mic_place_lost');
  if (hasPlace) {
    // Somebody else has it by now: it comes back as it comes to everybody who waits, maybe at once.
    await sleep(platform.clock, HANDOVER_MS);
    if (isOver()) return;
    room.ownTurn = { ...turn, isWaiting: true, at: platform.clock.now() };
  }
  playTurn(false);
  if (hasPlace) sayOfMic('mic_turn_waits');
  else await giveUpMic('mic_turn_lost');
}

function noteTime(): void {
  const { room } = model;
  const { ownTurn } = room;
  if (!ownTurn || !(ownTurn.isWaiting || roomVoice().capturing)) return;
  room.ownTurn = { ...ownTurn, at: platform.clock.now() };
}
