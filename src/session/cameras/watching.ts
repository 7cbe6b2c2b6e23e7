import { compareShallow, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { normNick } from '../../model/nicknames';
import { isRegistered } from '../../model/people';
import type { Policy } from '../../model/room_settings';
import type { RoomState } from '../../model/room_state';
import { platform } from '../../platform/platform';
import { failureWords, type Outcome, refusedFor } from '../../remote/outcome';
import type { ReceivedSignal } from '../../remote/peer_signal';
import type { OwnWords } from '../../remote/refusal';
import { personalSettings } from '../../settings/personal_settings';
import { type Data, integerOf, textOf } from '../../text/lenient';
import { type Person, personOf } from '../member_reader';
import { isIgnored } from '../members/ignoring';
import { mayMakeNoise, welcome } from '../members/insistence';
import { GONE_MS, hasLeft, isStillHere, keyOfPeer, known, peerOf } from '../members/peers';
import { canWatchCameras } from '../members/rights';
import { memory } from '../memory';
import { isOwnMember } from '../own_member';
import { Proofs } from '../proofs';
import { RecentKeys } from '../recent_keys';
import { ask } from '../requests';
import {
  connectedSession,
  currentSession,
  type MessageHandlers,
  type RoomSession,
  reachableSession,
} from '../room_session';
import { appendSystemLine } from '../system_lines';
import { tellElsewhere } from '../told_elsewhere';
import { isOwnCameraLive, ownCameraStream, stopCamera } from './own_camera';
import {
  type Asking,
  endViews,
  type OwnWatch,
  roomCameras,
  tellClosed,
  type Watching,
  without,
} from './room_cameras';

// Who watches whose camera. All readings are observable.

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

/** How far the user's wish to see a member's camera has got. */
export type Watch =
  /** The owner has not answered yet. */
  | { readonly status: 'asking' }
  | { readonly status: 'connecting' }
  /** While the connection is interrupted, the last picture stands. */
  | { readonly status: 'live'; readonly isInterrupted: boolean }
  /**
   * `wasRefused`: by the owner or the server, before anything was seen. `reason` is in words, "" when
   * the camera was off.
   */
  | { readonly status: 'ended'; readonly wasRefused: boolean; readonly reason: string };

/** Why the room lets somebody watch no camera. */
export const WATCH_REFUSALS = {
  everybody: 'camera_watch_refused',
  members: 'camera_watch_members_only',
  admins: 'camera_watch_admins_only',
  nobody: 'camera_watch_disabled',
} as const satisfies Record<Policy, string>;

/** What the server tells of a watch answers who asked for it, by the owner, or allowed it, by its id. */
const watchEvents = new Proofs();

/** Asks a member to see their camera. What becomes of it shows in `watchOf`; false when refused. */
export async function watchCamera(nameId: number): Promise<boolean> {
  const member = model.room.members.find(nameId);
  const refusal = WATCH_REFUSALS[model.room.settings.cameraViewPolicy];
  if (!member) return false;
  if (!canWatchCameras()) {
    appendSystemLine(tr(refusal));
    return false;
  }
  const { nickname } = member;
  const wish = { nameId, nickname, requestId: '', reason: '', isTaken: false };
  if (!member.isCameraOn) {
    setWatch({ ...wish, status: 'ended', wasRefused: true });
    appendSystemLine(tr('camera_not_active'));
    return false;
  }
  void roomCameras.load();
  setWatch({ ...wish, status: 'asking', wasRefused: false });
  const outcome = await requestOf('request', nameId, '', '', { otherwise: refusal });
  const watch = ownWatch(nameId);
  if (outcome.status === 'done') {
    const requestId = textOf(outcome.reply.requestId);
    // Who has thought better of it meanwhile had no id yet to say so.
    if (!watch) tellClosed(nameId, requestId);
    else if (watch.status === 'asking') setWatch({ ...watch, requestId, isTaken: true });
    return true;
  }
  if (watch) endWatch(watch, failureWords(outcome), true);
  return false;
}

/** Stops watching that member; works at once, also without a connection. */
export function endWatching(nameId: number): void {
  const watch = ownWatch(nameId);
  roomCameras.change({ watches: without(roomCameras.watches, nameId) });
  if (watch?.requestId && watch.status !== 'ended') {
    tellClosed(nameId, watch.requestId, 'closed');
  }
}

/** A new connection knows nothing of who has asked for a camera. What is watched already goes on. */
export function resumeWatching(): void {
  const watches = roomCameras.watches.filter(({ status }) => status !== 'asking');
  roomCameras.change({ requests: [], watches });
  resumeWith([...roomCameras.viewers, ...watches]);
}

/** The user or these are back: their links can be had again. Where that doesn't help, the camera is asked for anew. */
function resumeWith(people: readonly Watching[]): void {
  for (const nameId of new Set(people.map((one) => one.nameId))) {
    roomCameras.media?.retry(nameId);
    const watch = ownWatch(nameId);
    if (watch) whenLost(watch, () => void watchCamera(nameId));
  }
}

/** The user's watch of that member; null when there is none, or after `endWatching`. */
export function watchOf(nameId: number): Watch | null {
  const watch = ownWatch(nameId);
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

/** The picture of a member who is being watched, or the own one; without sound. */
export function cameraStream(nameId: number): MediaStream | null {
  if (nameId === model.ownNameId) return ownCameraStream();
  return roomCameras.media?.pictureOf(nameId) ?? null;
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
    welcome(request);
    requests = requests.map((other) => (other.isQuiet ? { ...other, isQuiet: false } : other));
  }
  const viewer = { ...request, ...known(request) };
  const others = without(roomCameras.viewers, viewer.nameId);
  roomCameras.change({ requests, viewers: isAccepted ? [...others, viewer] : others });
}

/** They have to ask, also where all others needn't. */
const removed = memory<RoomState, Set<string>>(() => new Set());

/** Takes the user's picture away from somebody who was accepted. */
export function removeViewer(nameId: number): void {
  const ended = viewersAt(nameId);
  for (const viewer of ended) removed(model.room).add(keyOfPeer(peerOf(viewer)));
  endViews(ended, 'owner_kicked');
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

export function receiveCameraSignal({ fromNameId, ...signal }: ReceivedSignal): void {
  const { watches, viewers } = roomCameras;
  if (![...watches, ...viewers].some(({ nameId }) => nameId === fromNameId)) return;
  const requestId = textOf(signal.payload?.requestId);
  if (signal.kind === 'bye' && requestId) {
    const [own, other] = [{ nameId: model.ownNameId }, { nameId: fromNameId }];
    applyWatch({ type: 'closed', requestId, viewer: own, owner: other });
    applyWatch({ type: 'closed', requestId, viewer: other, owner: own });
    return;
  }
  void roomCameras.load().then((media) => media.receive(fromNameId, signal));
}

type Action = 'request' | 'accept' | 'reject';

function requestOf(
  action: Action,
  targetNameId: number,
  requestId = '',
  reason = '',
  own?: OwnWords,
) {
  const watch = { roomNo: model.room.number, action, targetNameId, requestId, reason };
  const key = requestId || `${targetNameId}`;
  return ask((transport) => watchEvents.orReply(key, transport.cameraWatch(watch)), own);
}

function ownWatch(nameId: number): OwnWatch | undefined {
  return roomCameras.watches.find((watch) => watch.nameId === nameId);
}

function viewersAt(nameId: number): readonly Watching[] {
  return roomCameras.viewers.filter((viewer) => viewer.nameId === nameId);
}

function setWatch(watch: OwnWatch): void {
  roomCameras.change({ watches: [...without(roomCameras.watches, watch.nameId), watch] });
}

/** It stays to say why, until the user closes it. */
function endWatch(watch: OwnWatch, reason: string, wasRefused: boolean): void {
  setWatch({ ...watch, status: 'ended', wasRefused, reason });
  appendSystemLine(reason);
}

/** How long a link may take to be built anew. */
const REBUILT_MS = 2500;

/** For a watch whose link doesn't come back by itself; not in an outage. */
function whenLost(watch: OwnWatch, act: () => void): void {
  connectedSession()?.scope.after(REBUILT_MS, () => {
    const isCurrent = watch.status === 'accepted' && ownWatch(watch.nameId) === watch;
    const isLost = isCurrent && roomCameras.media?.hasNoLinkTo(watch.nameId);
    if (isLost && reachableSession()) act();
  });
}

const keyOf = ({ nameId, nickname }: Person) => `${nameId || nickname}`;

const SAME_VIEWER_MS = 1000;
const refusedLately = memory<RoomSession, RecentKeys<string>>(() => new RecentKeys());

/** Somebody wants to see the user's camera. */
function hearRequest(viewer: Person, requestId: string): void {
  // Nobody can make a camera go on by asking for it.
  if (!isOwnCameraLive()) {
    const session = currentSession();
    // Who asks without end must not make this phone answer without end.
    if (session && !refusedLately(session).isRepeated(keyOf(viewer), SAME_VIEWER_MS)) {
      void requestOf('reject', 0, requestId, 'camera_off');
    }
    return;
  }
  const isUnwanted =
    isIgnored(viewer.nickname) || removed(model.room).has(keyOfPeer(peerOf(viewer)));
  const isLetIn = personalSettings.autoAcceptCameraWatch && !isUnwanted;
  const others = roomCameras.requests.filter((other) => keyOf(other) !== keyOf(viewer));
  const isQuiet = !isLetIn && !mayMakeNoise('camera', viewer);
  roomCameras.change({ requests: [...others, { ...viewer, requestId, isQuiet }] });
  if (isLetIn) void answerWatchRequest(requestId, true);
}

/** The member whom the user watches, or wanted to, has decided. */
function applyOwnWatch(watch: OwnWatch, type: string, requestId: string): void {
  const { nickname } = watch;
  if (type === 'accepted') {
    setWatch({ ...watch, requestId, status: 'accepted', wasRefused: false });
    appendSystemLine(tr('camera_watch_accepted_by', { name: nickname }));
  } else if (type === 'rejected') {
    endWatch(watch, tr('camera_watch_refused'), true);
  } else {
    endWatch(watch, tr('camera_watch_ended'), false);
  }
}

const ENDINGS = ['rejected', 'closed', 'expired', 'cancelled'];

function applyWatch(data: Data): void {
  const type = textOf(data.type) || textOf(data.status);
  const requestId = textOf(data.requestId);
  const viewer = personOf(data.viewer);
  const own = model.ownNameId;
  if (requestId === '' || own <= 0) return;
  if (viewer.nameId === own) {
    const { nameId: owner } = personOf(data.owner);
    // Some servers name only who asked.
    const watch = owner
      ? ownWatch(owner)
      : roomCameras.watches.find((one) => one.requestId === requestId);
    // Before the server has taken the wish, only its owner ends it: all else is the end of the last one.
    const isAnswer = watch?.isTaken || ['accepted', 'rejected'].includes(type);
    const isMeant = watch?.requestId === requestId || (watch?.requestId === '' && isAnswer);
    // The owner's yes counts, whatever the server has made of the wish.
    const isOpen = watch?.status === 'asking' || watch?.wasRefused;
    const isNews =
      type === 'accepted' ? isOpen : watch?.status !== 'ended' && ENDINGS.includes(type);
    if (watch && isMeant && isNews) {
      watchEvents.prove(`${watch.nameId}`, { requestId });
      applyOwnWatch(watch, type, requestId);
    } else if (type === 'accepted' && owner && !watch) tellClosed(owner, requestId);
  } else if (type === 'request') {
    const { nameId, nickname } = personOf(data.owner);
    // Some servers tell the whole room of it, others name only who asks.
    const isForUser = (nameId === 0 && nickname === '') || isOwnMember(nameId, nickname);
    if (isForUser) hearRequest(known(viewer), requestId);
  } else if (type === 'accepted') {
    watchEvents.prove(requestId);
  } else if (ENDINGS.includes(type)) {
    watchEvents.prove(requestId);
    // A server that was restarted counts anew.
    const isOther = (one: Watching) =>
      one.requestId !== requestId || (viewer.nameId > 0 && one.nameId !== viewer.nameId);
    const { requests, viewers } = roomCameras;
    roomCameras.change({ requests: requests.filter(isOther), viewers: viewers.filter(isOther) });
  }
}

/** A camera that is off has nothing more to show. */
function applySwitch(data: Data): void {
  const watch = ownWatch(integerOf(data.nameId));
  if (textOf(data.action) === 'camera_off' && watch && watch.status !== 'ended') {
    endWatch(watch, tr('camera_watch_ended'), false);
  }
}

/** Cameras that are on when the room forbids them go off; whether they may go on again is a setting. */
function endCameras(): void {
  if (isOwnCameraLive()) {
    tellElsewhere(tr('room_cameras_stopped'));
    void stopCamera();
  }
  for (const watch of roomCameras.watches) {
    if (watch.status !== 'ended') endWatch(watch, tr('camera_watch_ended'), false);
  }
}

/** A room that forbids cameras ends what is watched. */
export function followCameraPolicy(): void {
  reaction(
    () => model.room.settings.cameraPolicy === 'nobody',
    (areForbidden) => {
      if (areForbidden) endCameras();
    },
  );
}

/**
 * Whoever has left sees nothing, and asks for nothing; the room's list may not have them yet. Who has only lost
 * their connection goes on when they are back. For guests only the link proves that they are the same.
 */
export function followDepartures(): void {
  const everybody = (): readonly Watching[] => {
    const { requests, viewers, watches } = roomCameras;
    return [...requests, ...viewers, ...watches];
  };
  // Their id is nobody else's. Who has only asked will ask again.
  const isAwaited = (one: Watching) =>
    isRegistered(one.nameId) && !roomCameras.requests.some((asking) => asking === one);
  const isAlone = (one: Watching) => !isAwaited(one) && !isStillHere(one) && !isReached(one);
  const isGone = (one: Watching) => !isAlone(one) && hasLeft(peerOf(one));

  reaction(
    () => everybody().filter((one) => !isAlone(one)),
    (_, before) => part(before.filter(isAlone)),
  );
  // Whoever was removed could keep the picture for ever.
  reaction(
    () => everybody().filter(isGone),
    (gone, before = []) => {
      resumeWith(before.filter((one) => !gone.includes(one)));
      platform.clock.after(GONE_MS, () => part(gone.filter(isGone)));
    },
    { equals: compareShallow },
  );
}

/** Whether the two have a link of their own. Where another one has the id, nobody could tell whose it is. */
function isReached({ nameId }: Watching): boolean {
  return !model.room.members.find(nameId) && roomCameras.media?.isConnectedTo(nameId) === true;
}

/** There is nothing more between the user and these. */
function part(gone: readonly Watching[]): void {
  const isOver = (one: Watching) => gone.includes(one);
  const { requests, viewers, watches } = roomCameras;
  if (gone.length === 0) return;
  roomCameras.change({ requests: requests.filter((one) => !isOver(one)) });
  endViews(viewers.filter(isOver));
  for (const watch of watches.filter(isOver)) {
    if (watch.status !== 'ended') endWatch(watch, tr('camera_watch_ended'), false);
  }
}

function applyRoomEvent({ type, message }: Data): void {
  if (textOf(type).toLowerCase() !== 'camera_policy_disabled') return;
  endCameras();
  appendSystemLine(textOf(message) || tr('room_cameras_stopped'));
}

export const cameraHandlers: MessageHandlers = {
  ROOM_EVENT: applyRoomEvent,
  CAMERA_WATCH_EVENT: applyWatch,
  ROOM_SELF_STATE_EVENT: applySwitch,
};

roomCameras.onUnreachable = (nameId) => {
  // Two phones find each other only with the server's help: they try again when it is back.
  if (!connectedSession()) return;
  const watch = ownWatch(nameId);
  endViews(viewersAt(nameId), 'webrtc_failed');
  if (watch?.status !== 'accepted') return;
  endWatch(watch, tr('camera_unreachable'), false);
  tellClosed(nameId, watch.requestId, 'webrtc_failed');
};

/** Whose phone has closed the link, and doesn't build it anew, has ended the watch. */
roomCameras.onClosedThere = (nameId) => {
  const watch = ownWatch(nameId);
  if (!watch) return;
  whenLost(watch, () => {
    endWatch(watch, tr('camera_watch_ended'), false);
    tellClosed(nameId, watch.requestId);
  });
};
