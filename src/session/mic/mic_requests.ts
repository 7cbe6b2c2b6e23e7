import { type TranslationKey, tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import type { Envelope } from '../../remote/envelope';
import { type Outcome, refusedFor } from '../../remote/outcome';
import type { Transport } from '../../remote/transport';
import { textOf } from '../../text/lenient';
import { showFailure } from '../../ui/snack_bars';
import { ownMember } from '../own_member';
import { schedulePresenceRefresh } from '../presence';
import { ask, tell } from '../requests';
import { connectedSession, reachableSession } from '../room_session';
import { appendSystemLine } from '../system_lines';
import { forgetOwnMicMute, openOwnMic } from './mic_mutes';
import {
  applyHeldReport,
  clearOwnPlace,
  endOwnTurn,
  isOwnMicListed,
  micReports,
  ownMic,
} from './mic_state';
import { roomVoice } from './room_voice';

const GRANT_GRACE_MS = 4500;
const LEAVE_GRACE_MS = 6000;
const STOP_GRACE_MS = 5000;
const LEAVE_TIMEOUT_MS = 1100;
/** Before the server is told again what it didn't answer. */
const RETRY_MS = 300;
const LATER_RETRY_MS = 5000;

type Request = (transport: Transport) => Promise<Envelope>;

/** Begins something new at the mic. The function tells whether it is still the newest. */
function begin(): () => boolean {
  const own = ownMic(model.room);
  const request = {};
  own.request = request;
  return () => own.request === request && ownMic(model.room) === own;
}

/** Asks for the mic and speaks at once when it is free; done also with a place in the queue. */
async function take(roomNumber: string, request: Request): Promise<Outcome> {
  if (!reachableSession()) return { status: 'notConnected' };
  const isNewest = begin();
  model.room.isMicEndUntold = false;
  // A turn that goes on does so as it was.
  if (!model.room.ownTurn) forgetOwnMicMute();
  const outcome = await ask((transport) => micReports.orReply(roomNumber, request(transport)), {
    words: { MUTED: 'mic_stopped' },
    otherwise: 'mic_action_failed',
  });
  if (outcome.status === 'refused' && ownMember()?.audioMuted) {
    return { ...outcome, reason: tr('mic_stopped') };
  }
  if (outcome.status !== 'done') return outcome;
  if (!isNewest()) return refusedFor(tr('mic_action_failed'));
  if (textOf(outcome.reply.status).toUpperCase() === 'ON_MIC') speak();
  return outcome;
}

function speak(): void {
  const own = ownMic(model.room);
  own.leftUntil = 0;
  const session = connectedSession();
  if (session) applyHeldReport(session);
  // The report of the grant often comes before the answer; then later reports count.
  own.grantedUntil = isOwnMicListed() ? 0 : platform.clock.now() + GRANT_GRACE_MS;
  openOwnMic();
}

/** Silences the user at once, also without a connection. The server hears of it when it can. */
async function leave(roomNumber: string, request: Request): Promise<void> {
  const isNewest = begin();
  const own = ownMic(model.room);
  own.grantedUntil = 0;
  own.heldBack = null;
  model.room.isMicEndUntold = true;
  model.room.ownTurn = null;
  clearOwnPlace();

  const told = tellEnd(roomNumber, request, isNewest, RETRY_MS);
  await roomVoice().stop();
  // A microphone that couldn't be closed stays muted.
  if (!roomVoice().capturing) forgetOwnMicMute();
  await told;
}

/** Tells the server that the user is off the mic, and again until it has heard or this connection ends. */
async function tellEnd(
  roomNumber: string,
  request: Request,
  isNewest: () => boolean,
  retryMs: number,
): Promise<void> {
  const session = connectedSession();
  if (!session) return;
  const isHeard = await tell(request);
  if (!isNewest()) return;
  schedulePresenceRefresh(roomNumber);
  if (isHeard) {
    // Reports from before may still come.
    ownMic(model.room).leftUntil = platform.clock.now() + LEAVE_GRACE_MS;
    model.room.isMicEndUntold = false;
    return;
  }
  session.scope.after(retryMs, () => {
    if (!isNewest() || !model.room.isMicEndUntold) return;
    void tellEnd(roomNumber, request, isNewest, LATER_RETRY_MS);
  });
}

/** Closes the user's microphone because the server took the mic away. */
export function stopOwnMic(): void {
  begin();
  const own = ownMic(model.room);
  own.grantedUntil = 0;
  own.leftUntil = platform.clock.now() + STOP_GRACE_MS;
  model.room.isMicEndUntold = false;
  endOwnTurn();
  void roomVoice().stop();
}

export function requestMic(roomNumber: string): Promise<Outcome> {
  return take(roomNumber, (transport) => transport.micRequest(roomNumber));
}

/** Takes one of the seats 1 to 4. */
export function takeSeat(roomNumber: string, seat: number): Promise<Outcome> {
  return take(roomNumber, (transport) =>
    transport.micSeatClaim({ roomNo: roomNumber, slot: Math.min(Math.max(seat, 1), 4) }),
  );
}

export function leaveMic(roomNumber: string): Promise<void> {
  return leave(roomNumber, (transport) => transport.micLeave(roomNumber, LEAVE_TIMEOUT_MS));
}

/** Tells whoever can't speak why, wherever in the app they are. */
export function sayOfMic(reason: TranslationKey): void {
  appendSystemLine(tr(reason), { isEssential: true });
  showFailure(tr('my_microphone'), tr(reason));
}

/** Who can't speak holds the mic no longer: others may need it. */
export function giveUpMic(reason: TranslationKey): Promise<void> {
  sayOfMic(reason);
  return leaveMic(model.room.number);
}

export function leaveSeat(roomNumber: string, seat: number): Promise<void> {
  return leave(roomNumber, (transport) =>
    transport.micSeatLeave({ roomNo: roomNumber, slot: seat }, LEAVE_TIMEOUT_MS),
  );
}

/** Whether the user is on the mic, by the microphone or by what the server said. */
export function isOwnMicActive(): boolean {
  return roomVoice().capturing || isOwnMicListed();
}

/** Whether what the user says can reach anybody, muted or not. */
export function isOwnMicCarried(): boolean {
  return roomVoice().capturing && !roomVoice().isInVain;
}

/** How loud the user's microphone is, from 0 to 100. */
export function micInputLevel(): number {
  return roomVoice().inputLevel;
}
