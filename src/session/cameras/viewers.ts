import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { normNick } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { type Outcome, refusedFor } from '../../remote/outcome';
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
  type Asking,
  endViews,
  requestOf,
  roomCameras,
  type Watching,
  watchEvents,
  without,
} from './room_cameras';

/** Somebody asks to see the user's camera. */
export interface WatchRequest {
  readonly requestId: string;
  readonly viewer: Person;
  readonly isQuiet: boolean;
}

/** Somebody whom the user lets see the camera. */
export interface AcceptedViewer extends Person {
  /** Whether the picture reaches them; until then it is being connected. */
  readonly isConnected: boolean;
}

/** Who waits for the user's answer, in the order in which they asked. */
export function watchRequests(): readonly WatchRequest[] {
  return roomCameras.requests.map(({ requestId, isQuiet, ...viewer }) => ({
    requestId,
    viewer,
    isQuiet,
  }));
}

/** Whom the user has accepted. */
export function viewers(): readonly AcceptedViewer[] {
  return roomCameras.viewers.map(({ nameId, nickname }) => {
    const isConnected = roomCameras.media?.isConnectedTo(nameId) ?? false;
    return { nameId, nickname, isConnected };
  });
}

/** Answers a request, which stays until the server has taken the answer. */
export async function answerWatchRequest(requestId: string, isAccepted: boolean): Promise<Outcome> {
  const request = roomCameras.requests.find((one) => one.requestId === requestId);
  if (!request) return refusedFor(tr('refused_gone'));
  const answer = isAccepted ? 'accept' : 'reject';
  const reason = isAccepted ? '' : 'rejected';
  const outcome = await requestOf(answer, 0, requestId, reason);
  const apply = () => applyAnswer(request, isAccepted);
  if (outcome.status === 'done') apply();
  else if (outcome.status === 'unanswered') void watchEvents.late(requestId).then(apply);
  return outcome;
}

function applyAnswer(request: Asking, isAccepted: boolean): void {
  let requests = roomCameras.requests.filter((other) => other.requestId !== request.requestId);
  // Withdrawn meanwhile, or the camera is off.
  if (requests.length === roomCameras.requests.length) return;
  if (isAccepted && !personalSettings.autoAcceptCameraWatch) {
    markAsKnown(request);
    requests = requests.map((other) => (other.isQuiet ? { ...other, isQuiet: false } : other));
  }
  const viewer = { ...request, ...completePerson(request) };
  const otherViewers = without(roomCameras.viewers, viewer.nameId);
  roomCameras.change({ requests, viewers: isAccepted ? [...otherViewers, viewer] : otherViewers });
}

/** They have to ask, also where all others needn't. */
const removedViewers = perOwner<RoomState, Set<string>>(() => new Set());

/** Takes the user's picture away from somebody who was accepted. */
export function removeViewer(nameId: number): void {
  const removed = viewersAt(nameId);
  for (const viewer of removed) removedViewers(model.room).add(keyOfPeer(peerOf(viewer)));
  endViews(removed, 'owner_kicked');
}

/** Whom the user begins to ignore sees nothing of them any more; who is accepted later does. */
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

export function viewersAt(nameId: number): readonly Watching[] {
  return roomCameras.viewers.filter((viewer) => viewer.nameId === nameId);
}

const viewerKey = ({ nameId, nickname }: Person) => `${nameId || nickname}`;

const SAME_VIEWER_MS = 1000;
const recentlyRejected = perOwner<RoomSession, RecentKeys<string>>(() => new RecentKeys());

/** Somebody wants to see the user's camera. */
export function hearRequest(viewer: Person, requestId: string): void {
  // Nobody can make a camera go on by asking for it.
  if (!isOwnCameraLive()) {
    const session = currentSession();
    // Who asks without end must not make this phone answer without end.
    if (session && !recentlyRejected(session).isRepeated(viewerKey(viewer), SAME_VIEWER_MS)) {
      void requestOf('reject', 0, requestId, 'camera_off');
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
  roomCameras.change({ requests: [...otherRequests, { ...viewer, requestId, isQuiet }] });
  if (isAcceptedAutomatically) void answerWatchRequest(requestId, true);
}
