import { model } from '../model/model';
import { platform } from '../platform/platform';
import type { KestroV2Envelope } from '../remote/envelope';
import type { KestroV2Transport } from '../remote/kestro_v2_transport';
import { textOf } from '../text/lenient';
import { muteOperations, muteOwnMic } from './mic_mutes';
import { clearOwnPlace, isOwnMicListed, ownMic, removeFromMicSnapshot } from './mic_state';
import { schedulePresenceRefresh } from './presence';
import { updateUsers } from './repaint';
import { ask, isRefusal } from './requests';
import { connectedSession } from './room_session';
import { roomVoice } from './room_voice';
import { localMicNameId } from './self';

const GRANT_GRACE_MS = 4500;
const LEAVE_GRACE_MS = 6000;
const STOP_GRACE_MS = 5000;
const LEAVE_TIMEOUT_MS = 1100;
const RETRY_MS = 300;

type Request = (transport: KestroV2Transport) => Promise<KestroV2Envelope>;

/** Begins something new at the mic. The function tells whether it is still the newest. */
function begin(): () => boolean {
  const own = ownMic(model.room);
  const request = {};
  own.request = request;
  return () => own.request === request && ownMic(model.room) === own;
}

/** Asks for the mic and speaks at once when it is free; true also for a place in the queue. */
async function take(roomNo: string, request: Request): Promise<boolean> {
  if (!connectedSession()) return false;
  const isNewest = begin();
  await muteOwnMic(false);
  const outcome = await ask(request);
  if (!isNewest() || outcome.status !== 'done') return false;
  if (textOf(outcome.reply.status).toUpperCase() === 'ON_MIC') speak(roomNo);
  return true;
}

function speak(roomNo: string): void {
  const own = ownMic(model.room);
  own.leftUntil = 0;
  // The report of the grant often comes before the answer; then later reports count.
  own.grantedUntil = isOwnMicListed() ? 0 : platform.clock.now() + GRANT_GRACE_MS;
  // On a bad network it takes long to open; the user can already leave or mute it.
  void roomVoice().start(roomNo);
  void muteOperations.setRoomMicSelfMuted(model.room.localMicSelfMuted, roomNo);
}

/** Silences the user at once; the server hears of it afterwards, a second time if need be. */
async function leave(roomNo: string, request: Request): Promise<boolean> {
  const isNewest = begin();
  const own = ownMic(model.room);
  own.grantedUntil = 0;
  own.leftUntil = platform.clock.now() + LEAVE_GRACE_MS;
  removeFromMicSnapshot(localMicNameId(), model.MyNickname);
  clearOwnPlace();
  updateUsers();

  const session = connectedSession();
  const told = session ? isAccepted(request(session.transport)) : null;
  await roomVoice().stop(roomNo);
  // A microphone that couldn't be closed stays muted.
  if (!roomVoice().capturing) await muteOwnMic(false);
  if (!session || !told) return true;
  if (await told) {
    if (isNewest()) schedulePresenceRefresh(roomNo);
    return true;
  }
  session.scope.after(RETRY_MS, async () => {
    if (!isNewest()) return;
    await isAccepted(request(session.transport));
    if (isNewest()) schedulePresenceRefresh(roomNo);
  });
  return true;
}

function isAccepted(reply: Promise<KestroV2Envelope>): Promise<boolean> {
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
  void roomVoice().stop(model.room.RoomNo);
}

export const micOperations = {
  micRequest: (roomNo: string): Promise<boolean> =>
    take(roomNo, (transport) => transport.micRequest(roomNo)),

  /** Takes one of the seats 1 to 4. */
  micSeatClaim: (roomNo: string, slot: number): Promise<boolean> =>
    take(roomNo, (transport) =>
      transport.micSeatClaim({ roomNo, slot: Math.min(Math.max(slot, 1), 4) }),
    ),

  /** Always true: the user is off the mic, whatever the server says. */
  micLeave: (roomNo: string): Promise<boolean> =>
    leave(roomNo, (transport) => transport.micLeave(roomNo, LEAVE_TIMEOUT_MS)),

  micSeatLeave: (roomNo: string, slot: number): Promise<boolean> =>
    leave(roomNo, (transport) => transport.micSeatLeave({ roomNo, slot }, LEAVE_TIMEOUT_MS)),

  /** Whether the user is on the mic, by the microphone or by what the server said. */
  localMicSessionActive: (): boolean => roomVoice().capturing || isOwnMicListed(),

  /** How loud the user's microphone is, from 0 to 100. */
  roomMicInputLevel: (): number => roomVoice().inputLevel,
};
