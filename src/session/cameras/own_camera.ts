import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { accessErrorKey } from '../../media/media_access';
import { model } from '../../model/model';
import { integerOf, textOf } from '../../text/lenient_json';
import { plainTextWithSmiles } from '../../text/plain_text';
import { showFailure } from '../../ui/snack_bars';
import { warnIfChatHidden } from '../hidden_chat_warning';
import { canShowCamera } from '../members/rights';
import { appendRoomEvent } from '../non_message_lines';
import { changeOwnMember } from '../own_member';
import { ownStateRequest } from '../own_state';
import { retryUntilAccepted, retryUntilReady, sendRequest } from '../requests';
import { currentSession, type MessageHandlers, type RoomSession } from '../room_session';
import { disconnectViewers, roomCameras } from './room_cameras';

/**
 * The result of switching on the camera. "refused" means that the room's settings or the server forbid
 * it; the server's reason is shown in the chat. An error says why the device provides no camera.
 */
export type CameraStartResult = 'on' | 'refused' | 'failed' | Error;

/** The session in which the server was told that the camera is on; null while it is off. */
let announcedSession: RoomSession | null = null;
/**
 * Identifies the last request to switch the camera on or off. An older request that finishes later must
 * have no effect.
 */
let latestRequest = {};

/** Switches on the camera and announces it to the room. Only accepted viewers receive the video. */
export async function startCamera(): Promise<CameraStartResult> {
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
  // If only the reply was lost, the server believes that the camera is on.
  else if (result === 'failed') void stopCamera();
  return result;
}

/**
 * Switches off the camera and disconnects all viewers immediately, even without a connection. The
 * server is told as soon as possible.
 */
export async function stopCamera(): Promise<void> {
  latestRequest = {};
  announcedSession = null;
  roomCameras.media?.camera.close();
  roomCameras.update({ requests: [] });
  disconnectViewers(roomCameras.viewers, 'owner_camera_off');
  markOwnCamera(false);
  const { room } = model;
  const isAnnounced = await retryUntilAccepted(() =>
    isOwnCameraLive() ? null : ownStateRequest('camera_off', false),
  );
  if (isAnnounced) room.isCameraAnnounced = isOwnCameraLive();
}

/** Switches between the front and back cameras; false if there is only one, or the camera is off. */
export async function flipCamera(): Promise<boolean> {
  return roomCameras.media?.camera.flip() ?? false;
}

/** Whether the user's camera is on. Stays true while the phone switches between its cameras. */
export function isOwnCameraLive(): boolean {
  return roomCameras.media?.camera.isOn ?? false;
}

/** The video from the user's own camera, without sound. */
export function ownCameraStream(): MediaStream | null {
  return roomCameras.media?.camera.stream ?? null;
}

/** Tells the server after a reconnect whether the user's camera is on. */
export async function syncCameraAfterReconnect(): Promise<void> {
  if (!isOwnCameraLive()) {
    if (model.room.isCameraAnnounced) await stopCamera();
  } else if ((await announce()) === 'refused') {
    await stopCamera();
  }
}

async function announce(): Promise<CameraStartResult> {
  const session = currentSession();
  const { room } = model;
  room.isCameraAnnounced = true;
  const outcome = await retryUntilReady(async () => {
    if (!isOwnCameraLive()) return { status: 'notConnected' };
    return sendRequest(ownStateRequest('camera_on', true), { fallback: 'camera_refused' });
  });
  if (outcome.status === 'refused') {
    room.isCameraAnnounced = false;
    appendRoomEvent(plainTextWithSmiles(outcome.reason));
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
  // Visible on every screen, or the user would think that others can still see them.
  showFailure(tr('camera_off_short'), tr(accessErrorKey('camera', reason)));
};

/**
 * Stops the camera because it was disabled in the room. If the server hasn't been told yet that the
 * camera is on, the event is about an earlier time and is ignored.
 */
function handleCameraDisabled(nameId: unknown): void {
  if (integerOf(nameId) !== model.ownNameId || announcedSession !== currentSession()) return;
  warnIfChatHidden(tr('camera_off_short'));
  void stopCamera();
}

/**
 * Events that switch off the user's camera. Member lists don't, since they may date from before it was
 * switched on.
 */
export const ownCameraHandlers: MessageHandlers = {
  ROOM_MOD_EVENT({ action, targetNameId }) {
    if (textOf(action) === 'camera_disable') handleCameraDisabled(targetNameId);
  },
  ROOM_SELF_STATE_EVENT({ action, nameId }) {
    if (textOf(action) === 'camera_off') handleCameraDisabled(nameId);
  },
};

/** Stops all cameras when the stay in the room ends, but not when the connection is lost. */
export function followOwnCamera(): void {
  // A user who was removed from the room can still tell the viewers that the camera is off.
  reaction(
    () => (model.room.isStaying ? model.room : null),
    () => {
      if (model.room.isRemoved) disconnectViewers(roomCameras.viewers, 'owner_camera_off');
      roomCameras.clear();
      const wasLive = isOwnCameraLive();
      // Also cancels a pending request for camera permission: the camera must not open in the next room.
      latestRequest = {};
      roomCameras.media?.camera.close();
      if (wasLive) markOwnCamera(false);
    },
  );
}
