import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { accessRefusal } from '../../media/media_access';
import { model } from '../../model/model';
import { integerOf, textOf } from '../../text/lenient_json';
import { plainTextWithSmiles } from '../../text/plain_text';
import { showFailure } from '../../ui/snack_bars';
import { warnIfChatHidden } from '../hidden_chat_warning';
import { canShowCamera } from '../members/rights';
import { changeOwnMember } from '../own_member';
import { ownStateRequest } from '../own_state';
import { ask, untilHeard, untilReady } from '../requests';
import { currentSession, type MessageHandlers, type RoomSession } from '../room_session';
import { appendSystemLine } from '../system_lines';
import { endViews, roomCameras } from './room_cameras';

/**
 * What became of the wish to show the camera. What its server refuses, the room has told in its chat; why
 * the device gives none, the error says.
 */
export type CameraStart = 'on' | 'refused' | 'failed' | Error;

/** The session whose server knows of the open camera; null while none is open. */
let announcedSession: RoomSession | null = null;
/** The newest wish to have the camera on or off: an older one must not come true later. */
let latestRequest = {};

/** Opens the camera and lets the room know of it. Nobody sees the picture but accepted viewers. */
export async function startCamera(): Promise<CameraStart> {
  if (!canShowCamera()) return 'refused';
  const request = {};
  latestRequest = request;
  const { camera } = await roomCameras.load();
  if (latestRequest !== request) return 'failed';
  try {
    if (!(await camera.open())) return 'failed';
  } catch (error) {
    return error as Error;
  }
  const result = await announce();
  if (latestRequest !== request) return 'failed';
  if (result === 'refused') camera.close();
  // The server may have heard of the camera, though its answer is lost.
  else if (result === 'failed') void stopCamera();
  return result;
}

/**
 * Closes the camera at once, also without a connection, and ends every viewer's watch. The server
 * hears of it when it can.
 */
export async function stopCamera(): Promise<void> {
  latestRequest = {};
  announcedSession = null;
  roomCameras.media?.camera.close();
  roomCameras.change({ requests: [] });
  endViews(roomCameras.viewers, 'owner_camera_off');
  markOwnCamera(false);
  const { room } = model;
  const isAnnounced = await untilHeard(() =>
    isOwnCameraLive() ? null : ownStateRequest('camera_off', false),
  );
  if (isAnnounced) room.isCameraAnnounced = isOwnCameraLive();
}

/** Changes between front and back; false when there is only one, or none is on. */
export async function flipCamera(): Promise<boolean> {
  return roomCameras.media?.camera.flip() ?? false;
}

/** Whether the own camera is on, also while the phone changes from one to the other. */
export function isOwnCameraLive(): boolean {
  return roomCameras.media?.camera.isOn ?? false;
}

/** The own picture, without sound. */
export function ownCameraStream(): MediaStream | null {
  return roomCameras.media?.camera.stream ?? null;
}

/** A new connection knows nothing of the camera. */
export async function resumeCamera(): Promise<void> {
  if (!isOwnCameraLive()) {
    if (model.room.isCameraAnnounced) await stopCamera();
  } else if ((await announce()) === 'refused') {
    await stopCamera();
  }
}

async function announce(): Promise<CameraStart> {
  const session = currentSession();
  const { room } = model;
  room.isCameraAnnounced = true;
  const outcome = await untilReady(async () => {
    if (!isOwnCameraLive()) return { status: 'notConnected' };
    return ask(ownStateRequest('camera_on', true), { fallback: 'camera_refused' });
  });
  if (outcome.status === 'refused') {
    room.isCameraAnnounced = false;
    appendSystemLine(plainTextWithSmiles(outcome.reason));
    return 'refused';
  }
  if (outcome.status !== 'done') return 'failed';
  if (!isOwnCameraLive()) return 'failed';
  markOwnCamera(true);
  announcedSession = session;
  return 'on';
}

function markOwnCamera(isOn: boolean): void {
  model.room.isOwnCameraOn = isOn;
  changeOwnMember({ isCameraOn: isOn });
}

roomCameras.onCameraLost = (reason) => {
  void stopCamera();
  // Wherever in the app the user is: they would go on showing themselves to nobody.
  showFailure(tr('camera_off_short'), tr(accessRefusal('camera', reason)));
};

/** The room has switched a camera off. Until it knows that the user's is on, it means an earlier one. */
function handleCameraDisabled(nameId: unknown): void {
  if (integerOf(nameId) !== model.ownNameId || announcedSession !== currentSession()) return;
  warnIfChatHidden(tr('camera_off_short'));
  void stopCamera();
}

/** The room's lists don't: they may be older than the camera. */
export const ownCameraHandlers: MessageHandlers = {
  ROOM_MOD_EVENT({ action, targetNameId }) {
    if (textOf(action) === 'camera_disable') handleCameraDisabled(targetNameId);
  },
  ROOM_SELF_STATE_EVENT({ action, nameId }) {
    if (textOf(action) === 'camera_off') handleCameraDisabled(nameId);
  },
};

/** What ends the stay in the room, ends its cameras too; a lost connection doesn't. */
export function followOwnCamera(): void {
  // Who was removed can still tell the viewers.
  reaction(
    () => (model.room.isStaying ? model.room : null),
    () => {
      if (model.room.isRemoved) endViews(roomCameras.viewers, 'owner_camera_off');
      roomCameras.clear();
      const wasLive = isOwnCameraLive();
      // Also one for which the phone still asks: it must not open in the next room.
      latestRequest = {};
      roomCameras.media?.camera.close();
      if (wasLive) markOwnCamera(false);
    },
  );
}
