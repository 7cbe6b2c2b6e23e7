import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { Policy } from '../../model/room_settings';
import { failureText } from '../../remote/outcome';
import { textOf } from '../../text/lenient_json';
import { plainTextWithSmiles } from '../../text/plain_text';
import { canWatchCameras } from '../members/rights';
import { appendRoomEvent } from '../non_message_lines';
import { connectedSession, reachableSession } from '../room_session';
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
   * `wasRefused`: the owner or the server rejected the request before anything was seen. `reason` is
   * the message for the user, "" if the camera was off.
   */
  | { readonly status: 'ended'; readonly wasRefused: boolean; readonly reason: string };

/** The message for users who may not watch cameras, for each value of the room's setting. */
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
export async function requestCameraView(nameId: number): Promise<boolean> {
  const member = model.room.members.find(nameId);
  const refusal = WATCH_REFUSALS[model.room.settings.cameraViewPolicy];
  if (!member) return false;
  if (!canWatchCameras()) {
    appendRoomEvent(tr(refusal));
    return false;
  }
  const { nickname } = member;
  const newWatch = { nameId, nickname, requestId: '', reason: '', isAcceptedByServer: false };
  if (!member.isCameraOn) {
    saveWatch({ ...newWatch, status: 'ended', wasRefused: true });
    appendRoomEvent(tr('camera_not_active'));
    return false;
  }
  void roomCameras.load();
  saveWatch({ ...newWatch, status: 'asking', wasRefused: false });
  const outcome = await sendWatchRequest('request', nameId, '', '', { fallback: refusal });
  const watch = findOwnWatch(nameId);
  if (outcome.status === 'done') {
    const requestId = textOf(outcome.reply.requestId);
    // The user stopped watching before the request had an id, so the server hasn't been told yet.
    if (!watch) sendWatchClosed(nameId, requestId);
    else if (watch.status === 'asking')
      saveWatch({ ...watch, requestId, isAcceptedByServer: true });
    return true;
  }
  if (watch) markWatchEnded(watch, plainTextWithSmiles(failureText(outcome)), true);
  return false;
}

/** Stops watching the member's camera, immediately and even without a connection. */
export function stopWatching(nameId: number): void {
  const watch = findOwnWatch(nameId);
  roomCameras.update({ watches: withoutMember(roomCameras.watches, nameId) });
  if (watch?.requestId && watch.status !== 'ended') {
    sendWatchClosed(nameId, watch.requestId, 'closed');
  }
}

/**
 * After a reconnect the server no longer knows unanswered requests, so they are removed. Accepted
 * requests stay valid.
 */
export function resumeWatching(): void {
  const watches = roomCameras.watches.filter(({ status }) => status !== 'asking');
  roomCameras.update({ requests: [], watches });
  restoreLinks([...roomCameras.viewers, ...watches]);
}

/**
 * Tries to restore the links to these members, because they or the user have reconnected. If a link
 * stays lost, the camera is requested again.
 */
export function restoreLinks(people: readonly WatchParticipant[]): void {
  for (const nameId of new Set(people.map((one) => one.nameId))) {
    roomCameras.media?.retry(nameId);
    const watch = findOwnWatch(nameId);
    if (watch) whenLinkStaysLost(watch, () => void requestCameraView(nameId));
  }
}

/**
 * The state of the user's request to see the member's camera; null if there is none, or after
 * `stopWatching`.
 */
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

/** The video from the member's camera, or from the user's own; without sound. */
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

/** Marks the request as ended, and says why in the chat. It stays in the list until the user closes it. */
export function markWatchEnded(watch: OwnWatch, reason: string, wasRefused: boolean): void {
  saveWatch({ ...watch, status: 'ended', wasRefused, reason });
  appendRoomEvent(reason);
}

/** Marks the request as ended with a general message, unless it has already ended. */
export function endWatch(watch: OwnWatch): void {
  if (watch.status !== 'ended') markWatchEnded(watch, tr('camera_watch_ended'), false);
}

/** How long it may take to re-establish a lost link. */
const LINK_REBUILD_MS = 2500;

/**
 * Calls back if the link to the watched member is still lost after `LINK_REBUILD_MS`, but not during an
 * outage.
 */
export function whenLinkStaysLost(watch: OwnWatch, callback: () => void): void {
  connectedSession()?.scope.after(LINK_REBUILD_MS, () => {
    const isCurrent = watch.status === 'accepted' && findOwnWatch(watch.nameId) === watch;
    const isLost = isCurrent && roomCameras.media?.hasNoLinkTo(watch.nameId);
    if (isLost && reachableSession()) callback();
  });
}

/** Applies the decision of the camera's owner, or an event that ends the request. */
export function applyWatchEvent(watch: OwnWatch, type: string, requestId: string): void {
  const { nickname } = watch;
  if (type === 'accepted') {
    saveWatch({ ...watch, requestId, status: 'accepted', wasRefused: false });
    appendRoomEvent(tr('camera_watch_accepted_by', { name: nickname }));
  } else if (type === 'rejected') {
    markWatchEnded(watch, tr('camera_watch_refused'), true);
  } else {
    endWatch(watch);
  }
}
