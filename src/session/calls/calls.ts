import { when } from 'mobx';
import { tr } from '../../i18n/translations';
import { accessErrorKey, mediaAccess } from '../../media/media_access';
import { doorOf } from '../../model/join_state';
import { model } from '../../model/model';
import { asNickname, nameOrId } from '../../model/nicknames';
import type { CallChoices, RoomState } from '../../model/room_state';
import { platform } from '../../platform/platform';
import { failureText } from '../../remote/outcome';
import type { ReceivedSignal } from '../../remote/peer_signal';
import { personalSettings } from '../../settings/personal_settings';
import { decodeNickname } from '../../text/decode_nickname';
import { integerOf, type JsonObject, objectOf, textOf } from '../../text/lenient_json';
import { showNotice } from '../../ui/snack_bars';
import { conversations } from '../chat/conversations';
import { EventConfirmations } from '../event_confirmations';
import { allowAlert, isStranger, markAsKnown } from '../members/alert_rate_limit';
import { isIgnored } from '../members/ignoring';
import { nameWithRole } from '../members/name_with_role';
import { currentIdOf, peerOf, signalPerson } from '../members/peers';
import { notifications } from '../notifications';
import { isOwnMember } from '../own_member';
import { perOwner } from '../per_owner';
import { notifyServer, sendRequest } from '../requests';
import type { MessageHandlers, RoomSession } from '../room_session';
import {
  addCallLine,
  addMissedCallLine,
  missedCallText,
  reportCallProblem,
  showConversation,
} from './call_chat_lines';
import { type CallIdentity, isSameCall } from './call_identity';
import { type CallPeer, currentCall } from './current_call';

type CallMediaKind = 'audio' | 'video';

const ENDING_EVENTS = new Set(['ended', 'cancelled', 'rejected', 'disconnected']);

/**
 * Events that confirm a request whose reply is lost. Invitations are keyed by the called member's id,
 * acceptances by the call's id.
 */
const callConfirmations = new EventConfirmations();

/**
 * The id of the call that the server has reported over this connection, and therefore still knows; ""
 * if none.
 */
export const callKnownToServer = perOwner<RoomSession, { id: string }>(() => ({ id: '' }));

const MAX_RING_MS = 25_000;

/**
 * Incoming calls that ring only for the caller, by call id. People whom the user ignores, or who call
 * too often, must not notice that they are rejected.
 */
const silencedCalls = perOwner<RoomState, Map<string, CallIdentity>>(() => new Map());

/** Calls a member. Returns false if that fails; the user is told why. */
export async function startCall(nameId: number, media: CallMediaKind): Promise<boolean> {
  if (nameId <= 0 || isOwnMember(nameId)) return false;
  const peer = callPeer(nameId);
  if (currentCall.phase !== 'idle') {
    reportCallProblem(peer, tr('call_another_running'));
    return false;
  }
  const isVideo = media === 'video';
  markAsKnown(peer);
  currentCall.begin({ id: '', peer, isIncoming: false, isVideo });
  // Checks the microphone first, so that nobody's phone rings for a call without sound.
  const refusal = await mediaAccess.ensureCallMedia(isVideo).then(
    () => null,
    (failure) => accessErrorKey('call', failure),
  );
  // The user has hung up in the meantime, which isn't an error.
  if (currentCall.peer !== peer) return true;
  if (refusal) {
    currentCall.end();
    reportCallProblem(peer, tr(refusal));
    return false;
  }
  rejectSilencedCalls();
  const outcome = await sendRequest(
    (transport) =>
      callConfirmations.replyOrEvent(
        `${nameId}`,
        transport.callInvite({ toNameId: nameId, media }),
      ),
    { byCode: { BUSY: 'call_peer_busy' } },
  );
  const id = outcome.status === 'done' ? textOf(outcome.reply.callId) : '';
  if (currentCall.peer !== peer) {
    // The user hung up before the call had an id, so the server hasn't been told yet.
    if (id) void notifyServer((transport) => transport.callCancel(id));
    return true;
  }
  if (id === '') {
    currentCall.end();
    const isSent = outcome.status === 'done' || outcome.status === 'unanswered';
    reportCallProblem(peer, isSent ? tr('call_start_failed') : failureText(outcome));
    return false;
  }
  currentCall.setId(id);
  addCallLine(peer, tr(isVideo ? 'call_video_started' : 'call_voice_started'));
  return true;
}

/** Accepts the ringing call. Returns false if it is still ringing afterwards, or has ended. */
export async function acceptCall(): Promise<boolean> {
  const { id, caller: peer, identity } = currentCall;
  if (!peer) return false;
  markAsKnown(peer);
  const hasDevices = await openDevices();
  // While the phone asked for permission, the call may have ended and another one may have started to ring.
  if (!isSameCall(currentCall.identity, identity)) return false;
  if (!hasDevices) {
    await rejectCall();
    return false;
  }
  const { status } = await sendRequest((transport) =>
    callConfirmations.replyOrEvent(id, transport.callAccept(id)),
  );
  if (!isSameCall(currentCall.identity, identity)) return false;
  if (status === 'done') {
    void currentCall.connect();
    showConversation(peer);
    return true;
  }
  reportCallProblem(peer, tr('call_accept_failed'));
  // If the reply was lost, the call keeps ringing, so that the user can try again.
  if (status === 'refused') hangUp();
  else currentCall.closeDevices();
  return false;
}

export async function rejectCall(): Promise<void> {
  const { id } = currentCall;
  hangUp();
  if (id) await notifyServer((transport) => transport.callReject(id));
}

/**
 * Ends the call in any phase, immediately and even without a connection. An incoming call that is
 * still ringing counts as missed; `rejectCall` is for users who don't want to answer it.
 */
export async function endCall(): Promise<void> {
  const { id, phase, isIncoming, caller } = currentCall;
  hangUp(caller !== null);
  if (id === '') return;
  await notifyServer((transport) =>
    phase === 'ringing' && !isIncoming ? transport.callCancel(id) : transport.callEnd(id),
  );
}

/**
 * Ends the call on this device, and also tells the other phone directly, since a restarted server no
 * longer knows the call.
 */
function hangUp(isMissed = false): void {
  const { id, isVideo, peer } = currentCall;
  const media = isVideo ? 'video' : 'audio';
  endLocally(isMissed);
  if (id && peer) void signalPerson(peer, { scope: 'call', kind: 'bye', media, callId: id });
}

/**
 * Ends the call as soon as the two phones are no longer connected. Used if the server no longer knows
 * the call, or if the other person has lost the connection to the server.
 */
export function endOnceDisconnected(): void {
  const { id } = currentCall;
  const isDisconnected = () => currentCall.id !== id || currentCall.phase !== 'active';
  when(isDisconnected, () => {
    if (currentCall.id !== id) return;
    showCallEnded();
    void endCall();
  });
}

/**
 * Turns the call into a video call, since some servers don't announce it as one when it rings. Users
 * who don't accept video calls continue with voice only.
 */
function switchToVideo(): void {
  if (currentCall.isIncoming && personalSettings.denyVideoCalls) return;
  currentCall.becomeVideo();
}

/** Handles signals from the other person's phone, and ignores signals from anybody else. */
export function receiveCallSignal(signal: ReceivedSignal): void {
  const { id, peer } = currentCall;
  if (id === '' || signal.callId !== id || !peer) return;
  const isFromPeer = signal.fromNameId === peer.nameId;
  if (signal.kind !== 'bye') {
    if (!isFromPeer) return;
    // While the call is ringing, only the server decides whether it is a video call.
    if (signal.media === 'video' && currentCall.phase !== 'ringing') switchToVideo();
    currentCall.receive(signal);
    return;
  }
  if (!isFromPeer && signal.fromNameId !== currentIdOf(peer)) return;
  handleRemoteEnd();
  // Some phones that fail to connect report this only to each other. The server has to be told, too, or it
  // considers both users busy.
  void notifyServer((transport) => transport.callEnd(id));
}

/**
 * Opens the microphone, and the camera for video calls. Resolves with whether the microphone could be
 * opened, without waiting for the camera.
 */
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
    if (peer && currentCall.id === id) reportCallProblem(peer, tr(accessErrorKey('call', failure)));
    return false;
  }
}

function reportMissingCamera(): void {
  if (currentCall.peer) reportCallProblem(currentCall.peer, tr('call_without_camera'));
}

currentCall.onMicrophoneMissing = () => void openMicrophone();
currentCall.onCameraLost = reportMissingCamera;

/** Ends the call on this device. A call that the server never knew leaves no line in the chat. */
function endLocally(isMissed = false): void {
  const { id, peer, isVideo } = currentCall;
  currentCall.end();
  // If the user has left the room, the line would appear in the next one.
  if (!id || !peer || model.room.joinState.kind === 'outside') return;
  if (isMissed) addMissedCallLine(peer, isVideo);
  else addCallLine(peer, tr('call_ended'));
}

/** Ends the call after the other person has ended it. */
function handleRemoteEnd(): void {
  showCallEnded();
  endLocally(currentCall.caller !== null);
}

/** Tells the user, on any screen, that the call has ended. Only called if they didn't end it themselves. */
export function showCallEnded(): void {
  const { caller, isVideo, peer } = currentCall;
  const message = caller ? missedCallText(isVideo) : tr('call_ended');
  showNotice(tr('call'), message, peer !== null && conversations.isBeingRead(peerOf(peer)));
}

/** Looks up the nickname in the member list, since some servers send only ids. */
const nicknameOf = (nameId: number) => model.room.members.find(nameId)?.nickname ?? asNickname('');

function callPeer(nameId: number, nickname = nicknameOf(nameId)): CallPeer {
  return { nameId, nickname: nameOrId(nickname, nameId) };
}

/**
 * Whether the user is in the room and not waiting at its door. After a reconnect, the server may report
 * a call before the user is back at the door.
 */
const isAdmitted = () => model.room.isStaying && !doorOf(model.room.joinState);

function handleRing(data: JsonObject, session: RoomSession): void {
  const callId = textOf(data.callId);
  const from = objectOf(data.from);
  const nameId = integerOf(from.nameId);
  const isVideo = textOf(data.media).toLowerCase() === 'video';
  if (callId === '' || nameId <= 0) return;
  const nickname = decodeNickname(from.nickname, nameId) || nicknameOf(nameId);
  const peer = callPeer(nameId, nickname);
  const call = { callId, peer };
  if (isSameCall(currentCall.identity, call)) {
    callKnownToServer(session).id = callId;
    currentCall.updatePeerId(nameId);
    return;
  }
  // The server reports a ringing call again over each new connection.
  if (isSameCall(silencedCalls(model.room).get(callId) ?? null, call)) return;
  silencedCalls(model.room).delete(callId);
  // The server has restarted, and has reused the id of the call that was ringing.
  if (currentCall.id === callId && currentCall.phase === 'ringing') handleRemoteEnd();
  if (isIgnored(peer.nickname)) {
    silenceCall(call);
    return;
  }
  const { denyCalls, denyVideoCalls, hidePopup } = personalSettings;
  const isDenied = denyCalls || (isVideo && denyVideoCalls);
  const reject = () => void notifyServer((transport) => transport.callReject(callId));
  // The user may have rejected this call while offline, so the server doesn't know that yet.
  if (isDenied || hasEnded(call) || !isAdmitted()) {
    reject();
    if (isDenied && !hidePopup) addCallLine(peer, tr('call_denied_by_settings'));
    return;
  }
  const isBusy = currentCall.phase !== 'idle';
  if (isBusy) reject();
  if (isBusy || (isStranger(peer) && !allowAlert('call', peer))) {
    silenceCall(call);
    addMissedCallLine(peer, isVideo);
    return;
  }
  const name = nickname ? nameWithRole(peer) : tr('incoming_call');
  addCallLine(peer, tr(isVideo ? 'call_wants_video' : 'call_wants_voice', { name }));
  currentCall.begin({ id: callId, peer, isIncoming: true, isVideo });
  callKnownToServer(session).id = callId;
  if (!model.isAppInForeground) showRingNotification(name, data, { nameId, nickname }, isVideo);
}

/** Stops the ringing when the user starts to ignore the caller, who must not notice a rejection. */
export function silenceCaller(): void {
  const { identity } = currentCall;
  if (identity) silenceCall(identity);
  endLocally();
}

/**
 * Rejects the call only after `MAX_RING_MS`, as if nobody had answered. Until then some servers
 * consider the user busy, and show that to their friends.
 */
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

/** Rejects all silenced calls immediately: as long as they ring, some servers consider the user busy. */
function rejectSilencedCalls(): void {
  for (const callId of silencedCalls(model.room).keys()) {
    void notifyServer((transport) => transport.callReject(callId));
  }
  silencedCalls(model.room).clear();
}

/** The tag of the notification that is shown while a call rings. */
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

/**
 * Called when both sides have accepted the call: just now, while this device was offline, or before the
 * app was restarted.
 */
async function startTalking(): Promise<void> {
  const { id } = currentCall;
  void currentCall.connect();
  if (!(await openDevices()) && currentCall.id === id) await endCall();
}

/** Whether this is the user's most recent call, even if that was before a reload. */
function isLastKnownCall(call: CallIdentity): boolean {
  return isSameCall(model.room.callChoices, call);
}

/** Whether the call has already ended on this device. */
function hasEnded(call: CallIdentity): boolean {
  const isLast = isSameCall(currentCall.lastCall, call);
  return isLast || (isLastKnownCall(call) && model.room.callChoices?.isOver === true);
}

/**
 * The user's mute and camera choices for the call. If they are unknown, the microphone is muted and the
 * camera is off.
 */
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
  // The server may report the call before it replies to the invitation.
  const isOwnNewCall = currentCall.id === '' && !isIncoming && currentCall.peer?.nameId === callee;
  if (type === 'ringing' && isOwnNewCall) {
    currentCall.setId(id);
    callConfirmations.eventReceived(`${callee}`, { callId: id });
  }
  if (type === 'accepted') callConfirmations.eventReceived(id);
  // Compares only ids: the member list may spell a guest's name differently than the ring event.
  const call = [currentCall.identity, model.room.callChoices].find(
    (candidate) => candidate?.callId === id && candidate.peer.nameId === peerNameId,
  ) ?? { callId: id, peer: callPeer(peerNameId) };
  const canResume = currentCall.phase === 'idle' && isAdmitted();
  // The page was reloaded during the call, or while the other phone was ringing.
  const isResumed =
    type === 'resumed' || (type === 'ringing' && isLastKnownCall(call) && !isIncoming);
  if (isResumed && canResume && peerNameId > 0 && !hasEnded(call)) {
    currentCall.begin({ id, peer: call.peer, isIncoming, isVideo }, choicesFor(call));
  }
  const isCurrent = isSameCall(currentCall.identity, call);
  if (type === 'ringing' && !isIncoming && id !== '' && !isCurrent) {
    // The user hung up before the server reported the call, so it has to be canceled.
    void notifyServer((transport) => transport.callCancel(id));
    return;
  }
  const isAlive = !ENDING_EVENTS.has(type);
  if (!isAlive) silencedCalls(model.room).delete(id);
  if (isAlive && id !== '' && hasEnded(call) && !isCurrent) {
    // The user ended the call while offline, so the server doesn't know that yet.
    void notifyServer((transport) => transport.callEnd(id));
    return;
  }
  const { peer } = currentCall;
  if (!isCurrent || !peer) return;
  if (isAlive) callKnownToServer(session).id = id;
  if (isVideo) switchToVideo();
  const isRinging = currentCall.phase === 'ringing';
  if (type === 'accepted') {
    addCallLine(peer, tr(currentCall.isVideo ? 'call_video_accepted' : 'call_voice_accepted'));
    // For an incoming call, `acceptCall` connects the phones.
    if (!isIncoming && isRinging) void startTalking();
  } else if (type === 'resumed' && isRinging) {
    // The call was accepted while this device had no connection, or before the app was restarted.
    void startTalking();
  } else if (type === 'resumed' || type === 'peer_reconnected') {
    currentCall.retry();
  } else if (type === 'disconnected' && !isRinging) {
    // The other person has lost the connection to the server, but the two phones may still be connected.
    endOnceDisconnected();
  } else if (type === 'rejected' && currentCall.caller) {
    // The user has rejected the call on another device.
    endLocally();
  } else if (!isAlive) {
    handleRemoteEnd();
  }
}

export const callHandlers: MessageHandlers = { CALL_RING: handleRing, CALL_EVENT: handleCallEvent };
