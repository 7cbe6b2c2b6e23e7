import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { Timer } from '../../platform/clock';
import { platform } from '../../platform/platform';
import type { ReceivedSignal } from '../../remote/peer_signal';
import { personalSettings } from '../../settings/personal_settings';
import { type Data, integerOf, mapOf, textOf } from '../../text/lenient';
import { showFailure } from '../../ui/snack_bars';
import { notifications } from '../notifications';
import { isOwnMember, ownRoomNameId } from '../own_member';
import { repaintMembers } from '../repaint';
import { ask, failureWords, isDone } from '../requests';
import type { MessageHandlers } from '../room_session';
import { sendSignal } from '../signals';
import { appendSystemLine } from '../system_lines';
import { type CallPeer, currentCall } from './current_call';

/** Longer than a server rings, or waits for somebody to come back. */
const HOPELESS_MS = 70_000;

type CallMediaKind = 'audio' | 'video';

/** The other side and the server both tell of an end. */
const SAME_END_MS = 10_000;

const ENDINGS = new Set(['ended', 'cancelled', 'rejected', 'disconnected']);

/** Calls a member; false when that fails, of which the user is told. */
export async function startCall(nameId: number, media: CallMediaKind): Promise<boolean> {
  if (nameId <= 0 || isOwnMember(nameId, '')) return false;
  if (currentCall.phase !== 'idle') {
    tellTrouble(tr('call_another_running'));
    return false;
  }
  const peer = peerOf(nameId);
  currentCall.begin({ id: '', peer, isIncoming: false, isVideo: media === 'video' });
  const outcome = await ask((transport) => transport.callInvite({ toNameId: nameId, media }));
  const id = outcome.status === 'done' ? textOf(outcome.reply.callId) : '';
  if (currentCall.peer !== peer) {
    // The user has hung up before the server had a name for the call: nothing went wrong.
    if (id) void isDone((transport) => transport.callCancel(id));
    return true;
  }
  if (id === '') {
    currentCall.end();
    const isSent = outcome.status === 'done' || outcome.status === 'unanswered';
    tellTrouble(isSent ? tr('call_start_failed') : failureWords(outcome));
    return false;
  }
  currentCall.name(id);
  appendSystemLine(tr(media === 'video' ? 'call_video_started' : 'call_voice_started'));
  return true;
}

/** Answers the call that is ringing here; false when it goes on ringing, or has ended. */
export async function acceptCall(): Promise<boolean> {
  const { id, phase, isIncoming } = currentCall;
  if (phase !== 'ringing' || !isIncoming) return false;
  const hasDevices = await openDevices();
  // It may have ended, and another one ring, while the phone asked for its permission.
  if (currentCall.id !== id) return false;
  if (!hasDevices) {
    await refuseCall();
    return false;
  }
  const isAccepted = await isDone((transport) => transport.callAccept(id));
  if (currentCall.id !== id) return false;
  if (isAccepted) {
    void currentCall.connect();
  } else {
    currentCall.closeDevices();
    tellTrouble(tr('call_accept_failed'));
  }
  return isAccepted;
}

export async function refuseCall(): Promise<void> {
  const { id } = currentCall;
  currentCall.end();
  if (id) await isDone((transport) => transport.callReject(id));
}

/** Hangs up, whatever the call has come to; works at once, also without a connection. */
export async function endCall(): Promise<void> {
  const { id, phase, isIncoming, isVideo, peer } = currentCall;
  currentCall.end();
  if (id === '' || !peer) return;
  const isUnanswered = phase === 'ringing' && !isIncoming;
  const media = isVideo ? 'video' : 'audio';
  void sendSignal({ scope: 'call', kind: 'bye', media, callId: id, toNameId: peer.nameId });
  await isDone((transport) => (isUnanswered ? transport.callCancel(id) : transport.callEnd(id)));
}

/** Hears the other side of the call, and nobody else. */
export function receiveCallSignal(signal: ReceivedSignal): void {
  const { id, peer } = currentCall;
  if (id === '' || signal.callId !== id || signal.fromNameId !== peer?.nameId) return;
  if (signal.kind === 'bye') endHere();
  else currentCall.receive(signal);
}

/** Resolves with the microphone, false without one. The call doesn't wait for the camera. */
async function openDevices(): Promise<boolean> {
  const { id } = currentCall;
  if (currentCall.isVideo) {
    currentCall.openCamera().catch(() => tellTrouble(tr('call_without_camera')));
  }
  try {
    await currentCall.openMicrophone();
    return true;
  } catch {
    if (currentCall.id === id) tellTrouble(tr('call_media_permission_required'));
    return false;
  }
}

/** Says what went wrong in the room's chat and, while a private conversation covers that, above it. */
function tellTrouble(reason: string): void {
  appendSystemLine(reason);
  if (model.room.openPeer !== '') showFailure(tr('call'), reason);
}

function endHere(): void {
  currentCall.end();
  tellEnd();
}

function tellEnd(): void {
  appendSystemLine(tr('call_ended'), { pauseMs: SAME_END_MS });
}

function peerOf(nameId: number, nickname = ''): CallPeer {
  const known = model.room.members.find(nameId)?.nickname;
  return { nameId, nickname: nickname || known || `#${nameId}` };
}

function ring(data: Data): void {
  const callId = textOf(data.callId);
  const from = mapOf(data.from);
  const nameId = integerOf(from.nameId);
  const isVideo = textOf(data.media).toLowerCase() === 'video';
  if (callId === '' || nameId <= 0 || callId === currentCall.id) return;
  const { denyCalls, denyVideoCalls, hidePopup } = personalSettings;
  const isDenied = denyCalls || (isVideo && denyVideoCalls);
  // Without a connection the server could not hear that the user has refused it.
  const isOver = callId === currentCall.lastId;
  const isBusy = currentCall.phase !== 'idle';
  if (isDenied || isOver || isBusy || model.room.entry !== 'joined') {
    void isDone((transport) => transport.callReject(callId));
    if (isDenied && !hidePopup) appendSystemLine(tr('call_denied_by_settings'));
    return;
  }
  const nickname = textOf(from.nickname);
  currentCall.begin({ id: callId, peer: peerOf(nameId, nickname), isIncoming: true, isVideo });
  const name = nickname || tr('incoming_call');
  appendSystemLine(tr(isVideo ? 'call_wants_video' : 'call_wants_voice', { name }));
  if (!model.isAppInForeground) notify(data, nameId, nickname, isVideo);
}

function notify({ callId, media }: Data, nameId: number, peer: string, isVideo: boolean): void {
  const payload = { type: 'call', roomNo: model.room.number, peer, fromNameId: nameId };
  void notifications.show(
    `call-${nameId}`,
    peer || tr('incoming_call'),
    tr(isVideo ? 'incoming_video_call' : 'incoming_voice_call'),
    notifications.payloadFor({ ...payload, callId, media }),
  );
}

/** Both sides have agreed, now or before this device lost the call. */
async function talk(): Promise<void> {
  const { id } = currentCall;
  void currentCall.connect();
  if (!(await openDevices()) && currentCall.id === id) await endCall();
}

function followCall(data: Data): void {
  const id = textOf(data.callId);
  const type = (textOf(data.type) || textOf(data.status)).toLowerCase();
  const caller = integerOf(data.fromNameId);
  const callee = integerOf(data.toNameId);
  const isIncoming = caller !== ownRoomNameId();
  const other = isIncoming ? caller : callee;
  const isVideo = textOf(data.media).toLowerCase() === 'video';
  // The server may tell of a call before it has answered the request for it.
  const isNew = currentCall.id === '' && !isIncoming && currentCall.peer?.nameId === callee;
  if (type === 'ringing' && isNew) currentCall.name(id);
  const isAlive = !ENDINGS.has(type);
  if (isAlive && id !== '' && id === currentCall.lastId && id !== currentCall.id) {
    // Without a connection the server could not hear that this side has hung up.
    void isDone((transport) => transport.callEnd(id));
    return;
  }
  const canComeBack = currentCall.phase === 'idle' && model.room.entry === 'joined';
  if (type === 'resumed' && canComeBack && other > 0) {
    currentCall.begin({ id, peer: peerOf(other), isIncoming, isVideo });
  }
  // The user's own "end", which the server has heard.
  if (!isAlive && id !== '' && currentCall.id === '' && id === currentCall.lastId) tellEnd();
  if (id === '' || id !== currentCall.id) return;
  const isRinging = currentCall.phase === 'ringing';
  if (type === 'accepted') {
    appendSystemLine(tr(isVideo ? 'call_video_accepted' : 'call_voice_accepted'));
    // Whoever was called is connecting since the server took their "accept".
    if (!isIncoming && isRinging) void talk();
  } else if (type === 'resumed' && isRinging) {
    // It was accepted while this device had no connection, or before the app was opened anew.
    void talk();
  } else if (type === 'resumed' || type === 'peer_reconnected') {
    currentCall.retry();
  } else if (!isAlive) {
    endHere();
  }
  repaintMembers();
}

export const callHandlers: MessageHandlers = { CALL_RING: ring, CALL_EVENT: followCall };

// A call lasts as long as the stay in the room, also over a lost connection.
reaction(
  () => (model.room.entry === 'joined' ? model.room : null),
  () => currentCall.end(),
);

let patience: Timer | null = null;
reaction(
  () => currentCall.phase,
  (phase) => {
    patience?.cancel();
    if (phase === 'idle' || phase === 'active') return;
    patience = platform.clock.after(HOPELESS_MS, () => {
      tellTrouble(tr('call_no_connection'));
      void endCall();
    });
  },
);
