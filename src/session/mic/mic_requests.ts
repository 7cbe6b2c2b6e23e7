import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import type { Envelope } from '../../remote/envelope';
import { isRefusal } from '../../remote/failures';
import type { Transport } from '../../remote/transport';
import { textOf } from '../../text/lenient';
import { ownMember } from '../own_member';
import { schedulePresenceRefresh } from '../presence';
import { repaintMembers } from '../repaint';
import { ask, type Outcome } from '../requests';
import { connectedSession } from '../room_session';
import { muteOwnMic, muteOwnMicHere } from './mic_mutes';
import { applyHeldReport, clearOwnPlace, isOwnMicListed, micReports, ownMic } from './mic_state';
import { roomVoice } from './room_voice';

const GRANT_GRACE_MS = 4500;
const LEAVE_GRACE_MS = 6000;
const STOP_GRACE_MS = 5000;
const LEAVE_TIMEOUT_MS = 1100;
const RETRY_MS = 300;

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
  if (!connectedSession()) return { status: 'notConnected' };
  const isNewest = begin();
  muteOwnMicHere(false);
  const outcome = await ask((transport) => micReports.orReply(roomNumber, request(transport)), {
    words: { MUTED: 'mic_stopped' },
    otherwise: 'mic_action_failed',
  });
  if (outcome.status === 'refused' && ownMember()?.audioMuted) {
    return { ...outcome, reason: tr('mic_stopped') };
  }
  if (outcome.status !== 'done') return outcome;
  if (!isNewest()) return { status: 'unanswered' };
  if (textOf(outcome.reply.status).toUpperCase() === 'ON_MIC') speak(roomNumber);
  return outcome;
}

function speak(roomNumber: string): void {
  const own = ownMic(model.room);
  own.leftUntil = 0;
  const session = connectedSession();
  if (session) applyHeldReport(session);
  // The report of the grant often comes before the answer; then later reports count.
  own.grantedUntil = isOwnMicListed() ? 0 : platform.clock.now() + GRANT_GRACE_MS;
  // On a bad network it takes long to open; the user can already leave or mute it.
  void roomVoice().start(roomNumber);
  void muteOwnMic(model.room.isOwnMicMuted);
}

/** Silences the user at once; the server hears of it afterwards, a second time if need be. */
async function leave(roomNumber: string, request: Request): Promise<void> {
  const isNewest = begin();
  const own = ownMic(model.room);
  own.grantedUntil = 0;
  own.leftUntil = platform.clock.now() + LEAVE_GRACE_MS;
  clearOwnPlace();
  repaintMembers();

  const session = connectedSession();
  const told = session ? isAccepted(request(session.transport)) : null;
  await roomVoice().stop();
  // A microphone that couldn't be closed stays muted.
  if (!roomVoice().capturing) muteOwnMicHere(false);
  if (!session || !told) return;
  if (await told) {
    if (isNewest()) schedulePresenceRefresh(roomNumber);
    return;
  }
  session.scope.after(RETRY_MS, async () => {
    if (!isNewest()) return;
    const isTold = await isAccepted(request(session.transport));
    if (!isNewest()) return;
    // It may be from before the user left, and nobody's microphone opens for such a report.
    if (!isTold) own.heldBack = null;
    schedulePresenceRefresh(roomNumber);
  });
}

function isAccepted(reply: Promise<Envelope>): Promise<boolean> {
  return reply.then(
    (envelope) => !isRefusal(envelope),
    () => false,
  );
}

/** Closes the user's microphone because the server took the mic away. */
export function stopOwnMic(): void {
  begin();
  const own = ownMic(model.room);
  own.grantedUntil = 0;
  own.leftUntil = platform.clock.now() + STOP_GRACE_MS;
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

export function leaveSeat(roomNumber: string, seat: number): Promise<void> {
  return leave(roomNumber, (transport) =>
    transport.micSeatLeave({ roomNo: roomNumber, slot: seat }, LEAVE_TIMEOUT_MS),
  );
}

/** Whether the user is on the mic, by the microphone or by what the server said. */
export function isOwnMicActive(): boolean {
  return roomVoice().capturing || isOwnMicListed();
}

/** How loud the user's microphone is, from 0 to 100. */
export function micInputLevel(): number {
  return roomVoice().inputLevel;
}
