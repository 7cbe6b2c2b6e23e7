import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { normNick } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { localRefusal, type Outcome } from '../../remote/outcome';
import { personalSettings } from '../../settings/personal_settings';
import type { Person } from '../member_reader';
import { allowAlert, markAsKnown } from '../members/alert_rate_limit';
import { isIgnored } from '../members/ignoring';
import { completePerson, keyOfPeer, peerOf } from '../members/peers';
import { perOwner } from '../per_owner';
import { RecentKeys } from '../recent_keys';
import { currentSession, type RoomSession } from '../room_session';
import { isOwnCameraLive } from './own_camera';
import {
  disconnectViewers,
  type PendingViewer,
  roomCameras,
  sendWatchRequest,
  type WatchParticipant,
  watchConfirmations,
  withoutMember,
} from './room_cameras';

/** A member's request to see the user's camera. */
export interface WatchRequest {
  readonly requestId: string;
  readonly viewer: Person;
  readonly isQuiet: boolean;
}

/** A member who may see the user's camera. */
export interface AcceptedViewer extends Person {
  /** Whether the viewer receives the video; false while the phones are connecting. */
  readonly isConnected: boolean;
}

/** Requests that are waiting for the user's answer, oldest first. */
export function watchRequests(): readonly WatchRequest[] {
  return roomCameras.requests.map(({ requestId, isQuiet, ...viewer }) => ({
    requestId,
    viewer,
    isQuiet,
  }));
}

/** The members whom the user has accepted as viewers. */
export function acceptedViewers(): readonly AcceptedViewer[] {
  return roomCameras.viewers.map(({ nameId, nickname }) => {
    const isConnected = roomCameras.media?.isConnectedTo(nameId) ?? false;
    return { nameId, nickname, isConnected };
  });
}

/** Answers a request, which stays in the list until the server has accepted the answer. */
export async function answerWatchRequest(requestId: string, isAccepted: boolean): Promise<Outcome> {
  const request = roomCameras.requests.find((one) => one.requestId === requestId);
  if (!request) return localRefusal(tr('refused_gone'));
  const answer = isAccepted ? 'accept' : 'reject';
  const reason = isAccepted ? '' : 'rejected';
  const outcome = await sendWatchRequest(answer, 0, requestId, reason);
  const apply = () => applyAnswer(request, isAccepted);
  if (outcome.status === 'done') apply();
  else if (outcome.status === 'unanswered')
    void watchConfirmations.waitForEvent(requestId).then(apply);
  return outcome;
}

function applyAnswer(request: PendingViewer, isAccepted: boolean): void {
  let requests = roomCameras.requests.filter((other) => other.requestId !== request.requestId);
  // The request was withdrawn in the meantime, or the camera was switched off.
  if (requests.length === roomCameras.requests.length) return;
  if (isAccepted && !personalSettings.autoAcceptCameraWatch) {
    markAsKnown(request);
    requests = requests.map((other) => (other.isQuiet ? { ...other, isQuiet: false } : other));
  }
  const viewer = { ...request, ...completePerson(request) };
  const otherViewers = withoutMember(roomCameras.viewers, viewer.nameId);
  roomCameras.update({ requests, viewers: isAccepted ? [...otherViewers, viewer] : otherViewers });
}

/** Viewers whom the user has removed. They are never accepted automatically, and have to ask again. */
const removedViewers = perOwner<RoomState, Set<string>>(() => new Set());

/** Stops showing the user's camera to an accepted viewer. */
export function removeViewer(nameId: number): void {
  const removed = viewersWithId(nameId);
  for (const viewer of removed) removedViewers(model.room).add(keyOfPeer(peerOf(viewer)));
  disconnectViewers(removed, 'owner_kicked');
}

/** Removes viewers when the user starts to ignore them. The user can accept them again later. */
export function followIgnoredViewers(): void {
  reaction(
    () => model.ignoredNicknames,
    (_, before) => {
      for (const { nameId, nickname } of roomCameras.viewers) {
        if (isIgnored(nickname) && !before.includes(normNick(nickname))) removeViewer(nameId);
      }
    },
  );
}

export function viewersWithId(nameId: number): readonly WatchParticipant[] {
  return roomCameras.viewers.filter((viewer) => viewer.nameId === nameId);
}

const viewerKey = ({ nameId, nickname }: Person) => `${nameId || nickname}`;

const SAME_VIEWER_MS = 1000;
const recentlyRejected = perOwner<RoomSession, RecentKeys<string>>(() => new RecentKeys());

/** Handles a member's request to see the user's camera. */
export function receiveWatchRequest(viewer: Person, requestId: string): void {
  // A request never switches on the camera.
  if (!isOwnCameraLive()) {
    const session = currentSession();
    // Limits the replies to somebody who keeps asking.
    if (session && !recentlyRejected(session).isRepeated(viewerKey(viewer), SAME_VIEWER_MS)) {
      void sendWatchRequest('reject', 0, requestId, 'camera_off');
    }
    return;
  }
  const isUnwanted =
    isIgnored(viewer.nickname) || removedViewers(model.room).has(keyOfPeer(peerOf(viewer)));
  const isAcceptedAutomatically = personalSettings.autoAcceptCameraWatch && !isUnwanted;
  const otherRequests = roomCameras.requests.filter(
    (other) => viewerKey(other) !== viewerKey(viewer),
  );
  const isQuiet = !isAcceptedAutomatically && !allowAlert('camera', viewer);
  roomCameras.update({ requests: [...otherRequests, { ...viewer, requestId, isQuiet }] });
  if (isAcceptedAutomatically) void answerWatchRequest(requestId, true);
}
