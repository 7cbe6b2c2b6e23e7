import { when } from 'mobx';
import { tr } from '../../i18n/translations';
import { accessRefusal, mediaAccess } from '../../media/media_access';
import { doorOf } from '../../model/join_state';
import { model } from '../../model/model';
import { asNickname, nameOrId } from '../../model/nicknames';
import type { CallChoices, RoomState } from '../../model/room_state';
import { platform } from '../../platform/platform';
import { failureText } from '../../remote/outcome';
import type { ReceivedSignal } from '../../remote/peer_signal';
import { personalSettings } from '../../settings/personal_settings';
import { integerOf, type JsonObject, objectOf, textOf } from '../../text/lenient_json';
import { readNickname } from '../../text/read_nickname';
import { showNotice } from '../../ui/snack_bars';
import { EventConfirmations } from '../event_confirmations';
import { allowAlert, isStranger, markAsKnown } from '../members/alert_rate_limit';
import { isIgnored } from '../members/ignoring';
import { nameWithRole } from '../members/name_with_role';
import { currentIdOf, signalPerson } from '../members/peers';
import { notifications } from '../notifications';
import { isOwnMember } from '../own_member';
import { perOwner } from '../per_owner';
import { ask, notifyServer } from '../requests';
import type { MessageHandlers, RoomSession } from '../room_session';
import {
  addCallLine,
  isInSight,
  missedText,
  noteMissed,
  noteTrouble,
  showConversation,
} from './call_chat_lines';
import { type CallIdentity, isSameCall } from './call_identity';
import { type CallPeer, currentCall } from './current_call';

type CallMediaKind = 'audio' | 'video';

const ENDING_EVENTS = new Set(['ended', 'cancelled', 'rejected', 'disconnected']);

/** What the server tells of a call answers who called, by whom, or accepted, by its id. */
const callConfirmations = new EventConfirmations();

/** The call that the server has named since the user is back in the room: it still knows it. */
export const resumedCall = perOwner<RoomSession, { id: string }>(() => ({ id: '' }));

const MAX_RING_MS = 25_000;

/**
 * Calls that ring at the caller's side only, by their numbers: people whom the user ignores, or who call too often,
 * hear no refusal.
 */
const silencedCalls = perOwner<RoomState, Map<string, CallIdentity>>(() => new Map());

/** Calls a member; false when that fails, of which the user is told. */
export async function startCall(nameId: number, media: CallMediaKind): Promise<boolean> {
  if (nameId <= 0 || isOwnMember(nameId)) return false;
  const peer = callPeer(nameId);
  if (currentCall.phase !== 'idle') {
    noteTrouble(peer, tr('call_another_running'));
    return false;
  }
  const isVideo = media === 'video';
  markAsKnown(peer);
  currentCall.begin({ id: '', peer, isIncoming: false, isVideo });
  // Nobody's phone should ring for a call that could not be heard.
  const refusal = await mediaAccess.ensureCallMedia(isVideo).then(
    () => null,
    (failure) => accessRefusal('call', failure),
  );
  // The user has hung up meanwhile: nothing went wrong.
  if (currentCall.peer !== peer) return true;
  if (refusal) {
    currentCall.end();
    noteTrouble(peer, tr(refusal));
    return false;
  }
  rejectSilencedCalls();
  const outcome = await ask(
    (transport) =>
      callConfirmations.replyOrEvent(
        `${nameId}`,
        transport.callInvite({ toNameId: nameId, media }),
      ),
    { byCode: { BUSY: 'call_peer_busy' } },
  );
  const id = outcome.status === 'done' ? textOf(outcome.reply.callId) : '';
  if (currentCall.peer !== peer) {
    // Before the server had a name for the call.
    if (id) void notifyServer((transport) => transport.callCancel(id));
    return true;
  }
  if (id === '') {
    currentCall.end();
    const isSent = outcome.status === 'done' || outcome.status === 'unanswered';
    noteTrouble(peer, isSent ? tr('call_start_failed') : failureText(outcome));
    return false;
  }
  currentCall.setId(id);
  addCallLine(peer, tr(isVideo ? 'call_video_started' : 'call_voice_started'));
  return true;
}

/** Answers the call that is ringing here; false when it goes on ringing, or has ended. */
export async function acceptCall(): Promise<boolean> {
  const { id, caller: peer, identity } = currentCall;
  if (!peer) return false;
  markAsKnown(peer);
  const hasDevices = await openDevices();
  // It may have ended, and another one ring, while the phone asked for its permission.
  if (!isSameCall(currentCall.identity, identity)) return false;
  if (!hasDevices) {
    await refuseCall();
    return false;
  }
  const { status } = await ask((transport) =>
    callConfirmations.replyOrEvent(id, transport.callAccept(id)),
  );
  if (!isSameCall(currentCall.identity, identity)) return false;
  if (status === 'done') {
    void currentCall.connect();
    showConversation(peer);
    return true;
  }
  noteTrouble(peer, tr('call_accept_failed'));
  // Without an answer the user can try again.
  if (status === 'refused') hangUp();
  else currentCall.closeDevices();
  return false;
}

export async function refuseCall(): Promise<void> {
  const { id } = currentCall;
  hangUp();
  if (id) await notifyServer((transport) => transport.callReject(id));
}

/**
 * Hangs up, whatever the call has come to; works at once, also without a connection. A user who doesn't want to pick
 * up refuses it: else they have missed it.
 */
export async function endCall(): Promise<void> {
  const { id, phase, isIncoming, caller } = currentCall;
  hangUp(caller !== null);
  if (id === '') return;
  await notifyServer((transport) =>
    phase === 'ringing' && !isIncoming ? transport.callCancel(id) : transport.callEnd(id),
  );
}

/** The other phone hears it from this one, too: a server that was restarted knows nothing of the call. */
function hangUp(isMissed = false): void {
  const { id, isVideo, peer } = currentCall;
  const media = isVideo ? 'video' : 'audio';
  endLocally(isMissed);
  if (id && peer) void signalPerson(peer, { scope: 'call', kind: 'bye', media, callId: id });
}

/** A call that the server doesn't know any more lasts only as long as the two hear each other. */
export function endOnceSilent(): void {
  const { id } = currentCall;
  const isSilent = () => currentCall.id !== id || currentCall.phase !== 'active';
  when(isSilent, () => {
    if (currentCall.id !== id) return;
    notifyCallEnded();
    void endCall();
  });
}

/** Not every server tells it when it rings. Whoever wants no video calls goes on with the voices. */
function switchToVideo(): void {
  if (currentCall.isIncoming && personalSettings.denyVideoCalls) return;
  currentCall.becomeVideo();
}

/** Hears the other side of the call, and nobody else. */
export function receiveCallSignal(signal: ReceivedSignal): void {
  const { id, peer } = currentCall;
  if (id === '' || signal.callId !== id || !peer) return;
  const isFromPeer = signal.fromNameId === peer.nameId;
  if (signal.kind !== 'bye') {
    if (!isFromPeer) return;
    // What rings is the call that the server has told of.
    if (signal.media === 'video' && currentCall.phase !== 'ringing') switchToVideo();
    currentCall.receive(signal);
    return;
  }
  if (!isFromPeer && signal.fromNameId !== currentIdOf(peer)) return;
  handleRemoteEnd();
  // Phones that fail to connect say it only to each other: to the server both would stay busy.
  void notifyServer((transport) => transport.callEnd(id));
}

/** Resolves with the microphone, false without one. The call doesn't wait for the camera. */
async function openDevices(): Promise<boolean> {
  const { isVideo, peer } = currentCall;
  if (!peer) return false;
  if (isVideo && !currentCall.isCameraOff) {
    currentCall.openCamera().catch(reportMissingCamera);
  }
  return openMicrophone();
}

async function openMicrophone(): Promise<boolean> {
  const { id, peer } = currentCall;
  try {
    await currentCall.openMicrophone();
    return true;
  } catch (failure) {
    if (peer && currentCall.id === id) noteTrouble(peer, tr(accessRefusal('call', failure)));
    return false;
  }
}

function reportMissingCamera(): void {
  if (currentCall.peer) noteTrouble(currentCall.peer, tr('call_without_camera'));
}

currentCall.onMicrophoneMissing = () => void openMicrophone();
currentCall.onCameraLost = reportMissingCamera;

/** Ends the call on this device. One that the server never knew of leaves no trace. */
function endLocally(isMissed = false): void {
  const { id, peer, isVideo } = currentCall;
  currentCall.end();
  // In the next room nobody knows of it.
  if (!id || !peer || model.room.joinState.kind === 'outside') return;
  if (isMissed) noteMissed(peer, isVideo);
  else addCallLine(peer, tr('call_ended'));
}

/** The other side has ended it. */
function handleRemoteEnd(): void {
  notifyCallEnded();
  endLocally(currentCall.caller !== null);
}

/** Of an end that is not their own the user is told wherever in the app they are. */
export function notifyCallEnded(): void {
  const { caller, isVideo, peer } = currentCall;
  const message = caller ? missedText(isVideo) : tr('call_ended');
  showNotice(tr('call'), message, peer !== null && isInSight(peer));
}

/** Some servers name people by their ids only. */
const nicknameOf = (nameId: number) => model.room.members.find(nameId)?.nickname ?? asNickname('');

function callPeer(nameId: number, nickname = nicknameOf(nameId)): CallPeer {
  return { nameId, nickname: nameOrId(nickname, nameId) };
}

/** Whether no door holds the user; a call may be told before a new connection has led back there. */
const isAdmitted = () => model.room.isStaying && !doorOf(model.room.joinState);

function handleRing(data: JsonObject, session: RoomSession): void {
  const callId = textOf(data.callId);
  const from = objectOf(data.from);
  const nameId = integerOf(from.nameId);
  const isVideo = textOf(data.media).toLowerCase() === 'video';
  if (callId === '' || nameId <= 0) return;
  const nickname = readNickname(from.nickname, nameId) || nicknameOf(nameId);
  const peer = callPeer(nameId, nickname);
  const call = { callId, peer };
  if (isSameCall(currentCall.identity, call)) {
    resumedCall(session).id = callId;
    currentCall.updatePeerId(nameId);
    return;
  }
  // A new connection tells it again.
  if (isSameCall(silencedCalls(model.room).get(callId) ?? null, call)) return;
  silencedCalls(model.room).delete(callId);
  // The server was restarted, and has forgotten what rang under that number.
  if (currentCall.id === callId && currentCall.phase === 'ringing') handleRemoteEnd();
  if (isIgnored(peer.nickname)) {
    silenceCall(call);
    return;
  }
  const { denyCalls, denyVideoCalls, hidePopup } = personalSettings;
  const isDenied = denyCalls || (isVideo && denyVideoCalls);
  const reject = () => void notifyServer((transport) => transport.callReject(callId));
  // Without a connection the server could not hear that the user has refused it.
  if (isDenied || hasEnded(call) || !isAdmitted()) {
    reject();
    if (isDenied && !hidePopup) addCallLine(peer, tr('call_denied_by_settings'));
    return;
  }
  const isBusy = currentCall.phase !== 'idle';
  if (isBusy) reject();
  if (isBusy || (isStranger(peer) && !allowAlert('call', peer))) {
    silenceCall(call);
    noteMissed(peer, isVideo);
    return;
  }
  const name = nickname ? nameWithRole(peer) : tr('incoming_call');
  addCallLine(peer, tr(isVideo ? 'call_wants_video' : 'call_wants_voice', { name }));
  currentCall.begin({ id: callId, peer, isIncoming: true, isVideo });
  resumedCall(session).id = callId;
  if (!model.isAppInForeground) showRingNotification(name, data, { nameId, nickname }, isVideo);
}

/** The user ignores the caller from now on, who hears of no answer. */
export function silenceCaller(): void {
  const { identity } = currentCall;
  if (identity) silenceCall(identity);
  endLocally();
}

/** As if nobody picked up. For as long, some servers take the user for busy, and tell their friends so. */
function silenceCall(call: CallIdentity): void {
  const { callId } = call;
  const calls = silencedCalls(model.room);
  calls.set(callId, call);
  platform.clock.after(MAX_RING_MS, () => {
    if (calls.get(callId) !== call) return;
    calls.delete(callId);
    void notifyServer((transport) => transport.callReject(callId));
  });
}

/** While they ring there, the server takes the user for busy. */
function rejectSilencedCalls(): void {
  for (const callId of silencedCalls(model.room).keys()) {
    void notifyServer((transport) => transport.callReject(callId));
  }
  silencedCalls(model.room).clear();
}

/** Of the notification for as long as a call rings. */
export const RING_TAG = 'ring';

function showRingNotification(
  title: string,
  { callId, media }: JsonObject,
  { nameId, nickname: peer }: CallPeer,
  isVideo: boolean,
): void {
  void notifications.show({
    tag: RING_TAG,
    title,
    body: tr(isVideo ? 'incoming_video_call' : 'incoming_voice_call'),
    data: { type: 'call', peer, fromNameId: nameId, callId, media },
  });
}

/** Both sides have agreed, now or before this device lost the call. */
async function startTalking(): Promise<void> {
  const { id } = currentCall;
  void currentCall.connect();
  if (!(await openDevices()) && currentCall.id === id) await endCall();
}

/** Whether the user was last in this call, be it before the page was loaded anew. */
function isLastKnownCall(call: CallIdentity): boolean {
  return isSameCall(model.room.callChoices, call);
}

/** Whether the call has ended here. */
function hasEnded(call: CallIdentity): boolean {
  const isLast = isSameCall(currentCall.last, call);
  return isLast || (isLastKnownCall(call) && model.room.callChoices?.isOver === true);
}

/** While nobody knows whether the user wants to be heard and seen, they are not. */
function choicesFor(call: CallIdentity): Partial<CallChoices> {
  const { callChoices } = model.room;
  return callChoices && isLastKnownCall(call)
    ? callChoices
    : { isMicMuted: true, isCameraOff: true };
}

function handleCallEvent(data: JsonObject, session: RoomSession): void {
  const id = textOf(data.callId);
  const type = (textOf(data.type) || textOf(data.status)).toLowerCase();
  const caller = integerOf(data.fromNameId);
  const callee = integerOf(data.toNameId);
  const isIncoming = caller !== model.ownNameId;
  const peerNameId = isIncoming ? caller : callee;
  const isVideo = textOf(data.media).toLowerCase() === 'video';
  // The server may tell of a call before it has answered the request for it.
  const isOwnNewCall = currentCall.id === '' && !isIncoming && currentCall.peer?.nameId === callee;
  if (type === 'ringing' && isOwnNewCall) {
    currentCall.setId(id);
    callConfirmations.eventReceived(`${callee}`, { callId: id });
  }
  if (type === 'accepted') callConfirmations.eventReceived(id);
  // By the ids alone: the room's list may write a guest's name in another way than their ring.
  const call = [currentCall.identity, model.room.callChoices].find(
    (candidate) => candidate?.callId === id && candidate.peer.nameId === peerNameId,
  ) ?? { callId: id, peer: callPeer(peerNameId) };
  const canResume = currentCall.phase === 'idle' && isAdmitted();
  // The page was loaded anew during the call, or while it rang at the other side.
  const isResumed =
    type === 'resumed' || (type === 'ringing' && isLastKnownCall(call) && !isIncoming);
  if (isResumed && canResume && peerNameId > 0 && !hasEnded(call)) {
    currentCall.begin({ id, peer: call.peer, isIncoming, isVideo }, choicesFor(call));
  }
  const isCurrent = isSameCall(currentCall.identity, call);
  if (type === 'ringing' && !isIncoming && id !== '' && !isCurrent) {
    // The user has given it up before the server told of it: nobody is there to talk.
    void notifyServer((transport) => transport.callCancel(id));
    return;
  }
  const isAlive = !ENDING_EVENTS.has(type);
  if (!isAlive) silencedCalls(model.room).delete(id);
  if (isAlive && id !== '' && hasEnded(call) && !isCurrent) {
    // Without a connection the server could not hear that this side has hung up.
    void notifyServer((transport) => transport.callEnd(id));
    return;
  }
  const { peer } = currentCall;
  if (!isCurrent || !peer) return;
  if (isAlive) resumedCall(session).id = id;
  if (isVideo) switchToVideo();
  const isRinging = currentCall.phase === 'ringing';
  if (type === 'accepted') {
    addCallLine(peer, tr(currentCall.isVideo ? 'call_video_accepted' : 'call_voice_accepted'));
    // Whoever was called is connecting since the server took their "accept".
    if (!isIncoming && isRinging) void startTalking();
  } else if (type === 'resumed' && isRinging) {
    // It was accepted while this device had no connection, or before the app was opened anew.
    void startTalking();
  } else if (type === 'resumed' || type === 'peer_reconnected') {
    currentCall.retry();
  } else if (type === 'disconnected' && !isRinging) {
    // The server judges by its own connections.
    endOnceSilent();
  } else if (type === 'rejected' && currentCall.caller) {
    // By the user, on another device.
    endLocally();
  } else if (!isAlive) {
    handleRemoteEnd();
  }
}

export const callHandlers: MessageHandlers = { CALL_RING: handleRing, CALL_EVENT: handleCallEvent };
