import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { ReceivedSignal } from '../../remote/peer_signal';
import { integerOf, type JsonObject, textOf } from '../../text/lenient_json';
import { plainTextWithSmiles } from '../../text/plain_text';
import { warnIfChatHidden } from '../hidden_chat_warning';
import { readPerson } from '../member_reader';
import { completePerson } from '../members/peers';
import { appendRoomEvent } from '../non_message_lines';
import { isOwnMember } from '../own_member';
import { connectedSession, type MessageHandlers } from '../room_session';
import { isOwnCameraLive, stopCamera } from './own_camera';
import {
  applyWatchEvent,
  endWatch,
  findOwnWatch,
  markWatchEnded,
  whenLinkStaysLost,
} from './own_watches';
import {
  disconnectViewers,
  roomCameras,
  sendWatchClosed,
  type WatchParticipant,
  watchConfirmations,
} from './room_cameras';
import { receiveWatchRequest, viewersWithId } from './viewers';

export function receiveCameraSignal({ fromNameId, ...signal }: ReceivedSignal): void {
  const { watches, viewers } = roomCameras;
  if (![...watches, ...viewers].some(({ nameId }) => nameId === fromNameId)) return;
  const requestId = textOf(signal.payload?.requestId);
  if (signal.kind === 'bye' && requestId) {
    const [own, other] = [{ nameId: model.ownNameId }, { nameId: fromNameId }];
    handleWatchEvent({ type: 'closed', requestId, viewer: own, owner: other });
    handleWatchEvent({ type: 'closed', requestId, viewer: other, owner: own });
    return;
  }
  void roomCameras.load().then((media) => media.receive(fromNameId, signal));
}

const ENDING_EVENTS = ['rejected', 'closed', 'expired', 'cancelled'];

function handleWatchEvent(data: JsonObject): void {
  const type = textOf(data.type) || textOf(data.status);
  const requestId = textOf(data.requestId);
  const viewer = readPerson(data.viewer);
  const ownNameId = model.ownNameId;
  if (requestId === '' || ownNameId <= 0) return;
  if (viewer.nameId === ownNameId) {
    const { nameId: owner } = readPerson(data.owner);
    // Some servers send only the viewer, not the camera's owner.
    const watch = owner
      ? findOwnWatch(owner)
      : roomCameras.watches.find((one) => one.requestId === requestId);
    // Until the server has accepted the request, only the owner's answer can belong to it. Any other
    // event ends an earlier request to the same member.
    const isAboutThisRequest = watch?.isAcceptedByServer || ['accepted', 'rejected'].includes(type);
    const isForWatch =
      watch?.requestId === requestId || (watch?.requestId === '' && isAboutThisRequest);
    // The owner can still accept, even if the server has rejected the request.
    const canBeAccepted = watch?.status === 'asking' || watch?.wasRefused;
    const isChange =
      type === 'accepted'
        ? canBeAccepted
        : watch?.status !== 'ended' && ENDING_EVENTS.includes(type);
    if (watch && isForWatch && isChange) {
      watchConfirmations.eventReceived(`${watch.nameId}`, { requestId });
      applyWatchEvent(watch, type, requestId);
    } else if (type === 'accepted' && owner && !watch) sendWatchClosed(owner, requestId);
  } else if (type === 'request') {
    const { nameId, nickname } = readPerson(data.owner);
    // Some servers send the request to everybody in the room, others leave out the camera's owner.
    const isForUser = (nameId === 0 && nickname === '') || isOwnMember(nameId, nickname);
    if (isForUser) receiveWatchRequest(completePerson(viewer), requestId);
  } else if (type === 'accepted') {
    watchConfirmations.eventReceived(requestId);
  } else if (ENDING_EVENTS.includes(type)) {
    watchConfirmations.eventReceived(requestId);
    // A restarted server may use the same id for another viewer's request.
    const isOther = (one: WatchParticipant) =>
      one.requestId !== requestId || (viewer.nameId > 0 && one.nameId !== viewer.nameId);
    const { requests, viewers } = roomCameras;
    roomCameras.update({ requests: requests.filter(isOther), viewers: viewers.filter(isOther) });
  }
}

/** Stops watching a camera that its owner has switched off. */
function handleCameraOff(data: JsonObject): void {
  const watch = findOwnWatch(integerOf(data.nameId));
  if (textOf(data.action) === 'camera_off' && watch) endWatch(watch);
}

/**
 * Switches off the user's camera and stops watching others, because the room now forbids cameras.
 * Whether cameras may be switched on again depends on the room's settings.
 */
function stopAllCameras(): void {
  if (isOwnCameraLive()) {
    warnIfChatHidden(tr('room_cameras_stopped'));
    void stopCamera();
  }
  roomCameras.watches.forEach(endWatch);
}

/** Stops all cameras when the room's settings change to forbid them. */
export function followCameraPolicy(): void {
  reaction(
    () => model.room.settings.cameraPolicy === 'nobody',
    (areForbidden) => {
      if (areForbidden) stopAllCameras();
    },
  );
}

function handleRoomEvent({ type, message }: JsonObject): void {
  if (textOf(type).toLowerCase() !== 'camera_policy_disabled') return;
  stopAllCameras();
  appendRoomEvent(plainTextWithSmiles(textOf(message)) || tr('room_cameras_stopped'));
}

export const cameraHandlers: MessageHandlers = {
  ROOM_EVENT: handleRoomEvent,
  CAMERA_WATCH_EVENT: handleWatchEvent,
  ROOM_SELF_STATE_EVENT: handleCameraOff,
};

roomCameras.onUnreachable = (nameId) => {
  // Without the server, phones can't connect to each other. They try again when it is back.
  if (!connectedSession()) return;
  const watch = findOwnWatch(nameId);
  disconnectViewers(viewersWithId(nameId), 'webrtc_failed');
  if (watch?.status !== 'accepted') return;
  markWatchEnded(watch, tr('camera_unreachable'), false);
  sendWatchClosed(nameId, watch.requestId, 'webrtc_failed');
};

/** Stops watching if the other phone has closed the link and doesn't open a new one. */
roomCameras.onClosedByPeer = (nameId) => {
  const watch = findOwnWatch(nameId);
  if (!watch) return;
  whenLinkStaysLost(watch, () => {
    endWatch(watch);
    sendWatchClosed(nameId, watch.requestId);
  });
};
