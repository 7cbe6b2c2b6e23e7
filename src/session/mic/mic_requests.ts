import { type TranslationKey, tr } from '../../i18n/translations';
import { type OwnTurn, TURN_FLAGS } from '../../model/mic';
import { model } from '../../model/model';
import type { Envelope } from '../../remote/envelope';
import { isNotDenied } from '../../remote/operations';
import { type Outcome, refusedFor } from '../../remote/outcome';
import type { Transport } from '../../remote/transport';
import { type JsonObject, textOf } from '../../text/lenient_json';
import { showFailure } from '../../ui/snack_bars';
import { ownMember } from '../own_member';
import { schedulePresenceRefresh } from '../presence';
import { ask, notifyServer } from '../requests';
import { connectedSession, reachableSession } from '../room_session';
import { appendSystemLine } from '../system_lines';
import { seesRoomLines } from '../visible_conversation';
import { reportedPlace } from './mic_places';
import { applyMicReport, micReports, removeFromMic } from './mic_state';
import { changeTurn } from './own_turn';

const LEAVE_TIMEOUT_MS = 1100;
/** Before the server is told again what it didn't answer. */
const RETRY_MS = 300;
const LONG_RETRY_MS = 5000;

type Request = (transport: Transport) => Promise<Envelope>;

/** Asks for the mic and speaks at once when it is free; done also with a place in the queue. */
async function requestPlace(roomNumber: string, request: Request, seat = 0): Promise<Outcome> {
  if (!reachableSession()) return { status: 'notConnected' };
  const { room } = model;
  changeTurn({ type: 'asked' });
  const outcome = await ask(
    (transport) => micReports.replyOrEvent(roomNumber, request(transport)),
    {
      byCode: { MUTED: 'mic_stopped' },
      fallback: 'mic_action_failed',
    },
  );
  if (model.room !== room || !TURN_FLAGS[room.ownTurn.stage].isWanted) {
    return refusedFor(tr('mic_action_failed'));
  }
  if (outcome.status !== 'done') {
    changeTurn({ type: outcome.status === 'unanswered' ? 'unanswered' : 'refused' });
  }
  if (outcome.status === 'refused' && ownMember()?.audioMuted) {
    return { ...outcome, reason: tr('mic_stopped') };
  }
  if (outcome.status === 'done' && isGrant(outcome.reply)) {
    changeTurn({ type: 'granted', seat });
    const session = connectedSession();
    // The report of it often comes before the answer.
    if (session && reportedPlace() === 'speaking') applyMicReport({}, session);
  }
  return outcome;
}

const isGrant = (reply: JsonObject) =>
  isNotDenied(reply) && textOf(reply.status).toUpperCase() === 'ON_MIC';

/** Silences the user at once, also without a connection. The server hears of it when it can. */
async function leavePlace(roomNumber: string, request: Request): Promise<void> {
  changeTurn({ type: 'given back' });
  removeFromMic(model.ownNameId, model.ownNickname);
  await reportMicLeft(roomNumber, request, model.room.ownTurn, RETRY_MS);
}

/** Tells the server that the user is off the mic, and again until it has heard or this connection ends. */
async function reportMicLeft(
  roomNumber: string,
  request: Request,
  end: OwnTurn,
  retryMs: number,
): Promise<void> {
  const session = connectedSession();
  if (!session) return;
  const isHeard = await notifyServer(request);
  if (model.room.ownTurn !== end) return;
  schedulePresenceRefresh(roomNumber);
  if (isHeard) return changeTurn({ type: 'heard' });
  session.scope.after(retryMs, () => {
    if (model.room.ownTurn === end) void reportMicLeft(roomNumber, request, end, LONG_RETRY_MS);
  });
}

/** The server has taken the mic away, or the place in its queue. */
export function stopOwnMic(): void {
  changeTurn({ type: 'taken' });
  removeFromMic(model.ownNameId, model.ownNickname);
}

export function requestMic(roomNumber: string): Promise<Outcome> {
  return requestPlace(roomNumber, (transport) => transport.micRequest(roomNumber));
}

/** Takes one of the seats 1 to 4. */
export function takeSeat(roomNumber: string, seat: number): Promise<Outcome> {
  const slot = Math.min(Math.max(seat, 1), 4);
  const request: Request = (transport) => transport.micSeatClaim({ roomNo: roomNumber, slot });
  return requestPlace(roomNumber, request, slot);
}

export function leaveMic(roomNumber: string): Promise<void> {
  return leavePlace(roomNumber, (transport) => transport.micLeave(roomNumber, LEAVE_TIMEOUT_MS));
}

/** Tells whoever can't speak why, wherever in the app they are. */
export function showMicProblem(reason: TranslationKey): void {
  appendSystemLine(tr(reason), { isEssential: true });
  showFailure(tr('my_microphone'), tr(reason), seesRoomLines());
}

/** Who can't speak holds the mic no longer: others may need it. */
export function giveUpMic(reason: TranslationKey): Promise<void> {
  showMicProblem(reason);
  return leaveMic(model.room.number);
}

export function leaveSeat(roomNumber: string, seat: number): Promise<void> {
  return leavePlace(roomNumber, (transport) =>
    transport.micSeatLeave({ roomNo: roomNumber, slot: seat }, LEAVE_TIMEOUT_MS),
  );
}
