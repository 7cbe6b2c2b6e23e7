import { model } from '../../model/model';
import { sleep, timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import type { RoomSession } from '../room_session';
import { giveUpMic, isOwnMicActive, leaveMic, requestMic, takeSeat } from './mic_requests';
import { playTurn } from './mic_state';
import { roomVoice } from './room_voice';

/** Whoever was away for longer has stopped talking, and is not heard without having asked for it. */
const LONGEST_ABSENCE_MS = 120_000;
/** How exactly it is known when the user last spoke. */
const NOTE_MS = 20_000;
/** By then a room has told who speaks. */
const FIRST_REPORT_MS = 3000;

/**
 * Brings what the user has done at the mic to a new connection: they have given it back, or they speak.
 * Then a server that was restarted, or took them for gone, is asked for the mic again.
 */
export async function resumeTurn(session: RoomSession): Promise<void> {
  const { room } = model;
  const { number, ownTurn: turn } = room;
  session.scope.every(NOTE_MS, noteTime);
  if (room.isMicEndUntold) return leaveMic(number);
  if (!turn) return;
  if (timeSince(platform.clock, turn.at) > LONGEST_ABSENCE_MS) {
    await sleep(platform.clock, FIRST_REPORT_MS);
  } else {
    await (turn.seat > 0 ? takeSeat(number, turn.seat) : requestMic(number));
  }
  if (!session.isCurrent || room.ownTurn !== turn || isOwnMicActive()) return;
  playTurn(false);
  // A place in its queue is not what they had.
  await giveUpMic('mic_turn_lost');
}

function noteTime(): void {
  const { room } = model;
  if (!room.ownTurn || !roomVoice().capturing) return;
  room.ownTurn = { ...room.ownTurn, at: platform.clock.now() };
}
