import { type TranslationKey, tr } from '../../i18n/translations';
import { type OwnTurn, TURN_FLAGS } from '../../model/mic';
import { model } from '../../model/model';
import type { Envelope } from '../../remote/envelope';
import { isNotRejected } from '../../remote/operations';
import { localRefusal, type Outcome } from '../../remote/outcome';
import type { Transport } from '../../remote/transport';
import { type JsonObject, textOf } from '../../text/lenient_json';
import { showFailure } from '../../ui/snack_bars';
import { appendRoomEvent } from '../non_message_lines';
import { ownMember } from '../own_member';
import { schedulePresenceRefresh } from '../presence';
import { notifyServer, sendRequest } from '../requests';
import { connectedSession, reachableSession } from '../room_session';
import { seesRoomLines } from '../visible_conversation';
import { reportedPlace } from './mic_places';
import { applyMicReport, micReports, removeFromMicLists } from './mic_state';
import { changeTurn } from './own_turn';

const LEAVE_TIMEOUT_MS = 1100;
/** The delay before a request to leave the mic is first retried. */
const RETRY_MS = 300;
const LONG_RETRY_MS = 5000;

type Request = (transport: Transport) => Promise<Envelope>;

/**
 * Requests the mic, and opens the microphone as soon as the mic is granted. A place in the queue counts as
 * success, too.
 */
async function requestPlace(roomNumber: string, request: Request, seat = 0): Promise<Outcome> {
  if (!reachableSession()) return { status: 'notConnected' };
  const { room } = model;
  changeTurn({ type: 'asked' });
  const outcome = await sendRequest(
    (transport) => micReports.replyOrEvent(roomNumber, request(transport)),
    {
      byCode: { MUTED: 'mic_stopped' },
      fallback: 'mic_action_failed',
    },
  );
  if (model.room !== room || !TURN_FLAGS[room.ownTurn.stage].isWanted) {
    return localRefusal(tr('mic_action_failed'));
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
    // The mic report about the grant often arrives before this reply.
    if (session && reportedPlace() === 'speaking') applyMicReport({}, session);
  }
  return outcome;
}

const isGrant = (reply: JsonObject) =>
  isNotRejected(reply) && textOf(reply.status).toUpperCase() === 'ON_MIC';

/** Takes the user off the mic immediately, even while offline. The server is told when possible. */
async function leavePlace(roomNumber: string, request: Request): Promise<void> {
  changeTurn({ type: 'given back' });
  removeFromMicLists(model.ownNameId, model.ownNickname);
  await reportMicLeft(roomNumber, request, model.room.ownTurn, RETRY_MS);
}

/**
 * Tells the server that the user has left the mic, and retries until the server accepts it or the
 * connection ends.
 */
async function reportMicLeft(
  roomNumber: string,
  request: Request,
  end: OwnTurn,
  retryMs: number,
): Promise<void> {
  const session = connectedSession();
  if (!session) return;
  const isAccepted = await notifyServer(request);
  if (model.room.ownTurn !== end) return;
  schedulePresenceRefresh(roomNumber);
  if (isAccepted) return changeTurn({ type: 'leave confirmed' });
  session.scope.after(retryMs, () => {
    if (model.room.ownTurn === end) void reportMicLeft(roomNumber, request, end, LONG_RETRY_MS);
  });
}

/** Called when the server has taken away the user's mic or their place in the queue. */
export function stopOwnMic(): void {
  changeTurn({ type: 'taken' });
  removeFromMicLists(model.ownNameId, model.ownNickname);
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

/** Tells the user why they can't speak, wherever in the app they are. */
export function showMicProblem(reason: TranslationKey): void {
  appendRoomEvent(tr(reason), { isEssential: true });
  showFailure(tr('my_microphone'), tr(reason), seesRoomLines());
}

/** Gives the mic back if the user can't speak, so that others can have it. */
export function giveUpMic(reason: TranslationKey): Promise<void> {
  showMicProblem(reason);
  return leaveMic(model.room.number);
}

export function leaveSeat(roomNumber: string, seat: number): Promise<void> {
  return leavePlace(roomNumber, (transport) =>
    transport.micSeatLeave({ roomNo: roomNumber, slot: seat }, LEAVE_TIMEOUT_MS),
  );
}
