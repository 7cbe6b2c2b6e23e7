import { TURN_FLAGS } from '../../model/mic';
import { model } from '../../model/model';
import { sleep, timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import type { Outcome } from '../../remote/outcome';
import { retryUntilReady } from '../requests';
import type { RoomSession } from '../room_session';
import { reportedPlace } from './mic_places';
import { giveUpMic, leaveMic, requestMic, showMicProblem, takeSeat } from './mic_requests';
import { changeTurn, isFromLastConnection } from './own_turn';

/** A user who was away for longer has stopped talking, and must not be heard without asking for it. */
const MAX_ABSENCE_MS = 120_000;
/** How often the time is saved at which the user last spoke or waited. */
const TIMESTAMP_INTERVAL_MS = 20_000;
/** The time in which a room reports who is speaking. */
const FIRST_REPORT_DELAY_MS = 3000;
/** The time in which a mic that was given back reaches the next speaker. */
const HANDOVER_DELAY_MS = 1000;

/**
 * Restores the user's place at the mic over a new connection. If they gave it back, the server is told.
 * If they were speaking or waiting, the mic is requested again, since the server may have restarted or
 * removed them.
 */
export async function resumeTurn(session: RoomSession): Promise<void> {
  const { room } = model;
  const { number, ownTurn: turn } = room;
  session.scope.every(TIMESTAMP_INTERVAL_MS, () => {
    if (!session.isPossiblyLost) changeTurn({ type: 'still present' });
  });
  if (TURN_FLAGS[turn.stage].isLeaving) return leaveMic(number);
  const isStillLost = () => session.isCurrent && isFromLastConnection(room.ownTurn);
  if (!isFromLastConnection(turn)) return;
  const isWaiting = !TURN_FLAGS[turn.stage].isOnMic;
  const { clock } = platform;
  const isOver = turn.stage === 'speaking' && (turn.endsAt ?? Infinity) <= clock.now();
  const isTooLate = isOver || timeSince(clock, turn.at) > MAX_ABSENCE_MS;
  // After a restart of the server, everybody returns at once: previous speakers get the mic first.
  if (isTooLate || isWaiting) {
    await sleep(clock, FIRST_REPORT_DELAY_MS);
    if (!isStillLost()) return;
  }
  const requestPlace = async (): Promise<Outcome> => {
    if (!isStillLost()) return { status: 'notConnected' };
    return turn.seat > 0 ? takeSeat(number, turn.seat) : requestMic(number);
  };
  const isGranted = !isTooLate && (await retryUntilReady(requestPlace)).status === 'done';
  if (!isStillLost()) return;
  if (!isGranted && reportedPlace() !== 'waiting') {
    const lossText = isWaiting ? 'mic_place_lost' : 'mic_turn_lost';
    return giveUpMic(isOver ? 'system_mic_time_expired' : lossText);
  }
  // Somebody else has the mic by now. The user gets it back like everybody who waits, maybe immediately.
  if (!isWaiting) await sleep(clock, HANDOVER_DELAY_MS);
  if (!isStillLost()) return;
  changeTurn({ type: 'queued' });
  if (!isWaiting) showMicProblem('mic_turn_waits');
}
