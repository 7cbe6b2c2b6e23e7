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

/**
 * A user who was offline for longer has stopped talking, and must not be heard again unless they request
 * the mic.
 */
const MAX_ABSENCE_MS = 120_000;
/** How often to save the time at which the user last had the mic or was waiting for it. */
const TIMESTAMP_INTERVAL_MS = 20_000;
/** Gives the server time to report who is speaking. */
const FIRST_REPORT_DELAY_MS = 3000;
/** Gives the server time to pass a free mic on to the next speaker. */
const HANDOVER_DELAY_MS = 1000;

/**
 * Restores the user's place at the mic over a new connection. If the user was speaking or waiting, requests
 * the mic again, since the server may have restarted or removed them. If they have given the mic back,
 * tells the server.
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
  // After a server restart everybody reconnects at once. Wait, so that those who had the mic get it back first.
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
  // Somebody else has the mic now. The user waits for it like everybody else, and may get it immediately.
  if (!isWaiting) await sleep(clock, HANDOVER_DELAY_MS);
  if (!isStillLost()) return;
  changeTurn({ type: 'queued' });
  if (!isWaiting) showMicProblem('mic_turn_waits');
}
