import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { Policy } from '../../model/room_settings';
import { failureText } from '../../remote/outcome';
import { textOf } from '../../text/lenient_json';
import { plainTextWithSmiles } from '../../text/plain_text';
import { canWatchCameras } from '../members/rights';
import { connectedSession, reachableSession } from '../room_session';
import { appendSystemLine } from '../system_lines';
import { ownCameraStream } from './own_camera';
import {
  type OwnWatch,
  roomCameras,
  sendWatchClosed,
  sendWatchRequest,
  type WatchParticipant,
  withoutMember,
} from './room_cameras';

/** The state of the user's request to see a member's camera. */
export type Watch =
  /** The camera's owner has not answered yet. */
  | { readonly status: 'asking' }
  | { readonly status: 'connecting' }
  /** While the connection is interrupted, the last picture stays visible. */
  | { readonly status: 'live'; readonly isInterrupted: boolean }
  /**
   * `wasRefused`: the owner or the server rejected the request before anything was seen. `reason`
   * is text for the user, "" if the camera was off.
   */
  | { readonly status: 'ended'; readonly wasRefused: boolean; readonly reason: string };

/** Why the user may not watch cameras, by the room's setting. */
export const WATCH_REFUSALS = {
  everybody: 'camera_watch_refused',
  members: 'camera_watch_members_only',
  admins: 'camera_watch_admins_only',
  nobody: 'camera_watch_disabled',
} as const satisfies Record<Policy, string>;

/**
 * Asks a member to show their camera. Resolves with whether the server has accepted the request;
 * `watchOf` returns its current state.
 */
export async function watchCamera(nameId: number): Promise<boolean> {
  const member = model.room.members.find(nameId);
  const refusal = WATCH_REFUSALS[model.room.settings.cameraViewPolicy];
  if (!member) return false;
  if (!canWatchCameras()) {
    appendSystemLine(tr(refusal));
    return false;
  }
  const { nickname } = member;
  const newWatch = { nameId, nickname, requestId: '', reason: '', isAcceptedByServer: false };
  if (!member.isCameraOn) {
    saveWatch({ ...newWatch, status: 'ended', wasRefused: true });
    appendSystemLine(tr('camera_not_active'));
    return false;
  }
  void roomCameras.load();
  saveWatch({ ...newWatch, status: 'asking', wasRefused: false });
  const outcome = await sendWatchRequest('request', nameId, '', '', { fallback: refusal });
  const watch = findOwnWatch(nameId);
  if (outcome.status === 'done') {
    const requestId = textOf(outcome.reply.requestId);
    // The user has already stopped watching, but without an id the server could not be told.
    if (!watch) sendWatchClosed(nameId, requestId);
    else if (watch.status === 'asking')
      saveWatch({ ...watch, requestId, isAcceptedByServer: true });
    return true;
  }
  if (watch) markWatchEnded(watch, plainTextWithSmiles(failureText(outcome)), true);
  return false;
}

/** Stops watching that member's camera, immediately and even without a connection. */
export function stopWatching(nameId: number): void {
  const watch = findOwnWatch(nameId);
  roomCameras.update({ watches: withoutMember(roomCameras.watches, nameId) });
  if (watch?.requestId && watch.status !== 'ended') {
    sendWatchClosed(nameId, watch.requestId, 'closed');
  }
}

/**
 * After a reconnect the server no longer knows requests without an answer. Watches that have begun
 * continue.
 */
export function resumeWatching(): void {
  const watches = roomCameras.watches.filter(({ status }) => status !== 'asking');
  roomCameras.update({ requests: [], watches });
  restoreLinks([...roomCameras.viewers, ...watches]);
}

/**
 * The user or these members have reconnected, so their links may work again. If a link stays lost, the
 * camera is requested again.
 */
export function restoreLinks(people: readonly WatchParticipant[]): void {
  for (const nameId of new Set(people.map((one) => one.nameId))) {
    roomCameras.media?.retry(nameId);
    const watch = findOwnWatch(nameId);
    if (watch) whenLinkStaysLost(watch, () => void watchCamera(nameId));
  }
}

/** The state of the user's request to that member; null if there is none, or after `stopWatching`. */
export function watchOf(nameId: number): Watch | null {
  const watch = findOwnWatch(nameId);
  switch (watch?.status) {
    case undefined:
      return null;
    case 'asking':
      return { status: 'asking' };
    case 'accepted':
      return cameraStream(nameId)
        ? { status: 'live', isInterrupted: !roomCameras.media?.isConnectedTo(nameId) }
        : { status: 'connecting' };
    case 'ended':
      return { status: 'ended', wasRefused: watch.wasRefused, reason: watch.reason };
  }
}

/** The picture of a watched member, or the user's own; without sound. */
export function cameraStream(nameId: number): MediaStream | null {
  if (nameId === model.ownNameId) return ownCameraStream();
  return roomCameras.media?.pictureOf(nameId) ?? null;
}

export function findOwnWatch(nameId: number): OwnWatch | undefined {
  return roomCameras.watches.find((watch) => watch.nameId === nameId);
}

function saveWatch(watch: OwnWatch): void {
  roomCameras.update({ watches: [...withoutMember(roomCameras.watches, watch.nameId), watch] });
}

/** Keeps the watch in the list to show why it has ended, until the user closes it. */
export function markWatchEnded(watch: OwnWatch, reason: string, wasRefused: boolean): void {
  saveWatch({ ...watch, status: 'ended', wasRefused, reason });
  appendSystemLine(reason);
}

/** How long it may take to build a link again. */
const LINK_REBUILD_MS = 2500;

/** Calls back if the link of the watch is still lost after `LINK_REBUILD_MS`, but not during an outage. */
export function whenLinkStaysLost(watch: OwnWatch, callback: () => void): void {
  connectedSession()?.scope.after(LINK_REBUILD_MS, () => {
    const isCurrent = watch.status === 'accepted' && findOwnWatch(watch.nameId) === watch;
    const isLost = isCurrent && roomCameras.media?.hasNoLinkTo(watch.nameId);
    if (isLost && reachableSession()) callback();
  });
}

/** Applies what the owner of the camera has decided. */
export function applyWatchEvent(watch: OwnWatch, type: string, requestId: string): void {
  const { nickname } = watch;
  if (type === 'accepted') {
    saveWatch({ ...watch, requestId, status: 'accepted', wasRefused: false });
    appendSystemLine(tr('camera_watch_accepted_by', { name: nickname }));
  } else if (type === 'rejected') {
    markWatchEnded(watch, tr('camera_watch_refused'), true);
  } else {
    markWatchEnded(watch, tr('camera_watch_ended'), false);
  }
}
