import { compareShallow, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { isRegistered } from '../../model/people';
import { platform } from '../../platform/platform';
import { hasLeft, peerOf, RECONNECT_GRACE_MS, stillHasId } from '../members/peers';
import { endWatch, resumeWith } from './own_watches';
import { endViews, roomCameras, type Watching } from './room_cameras';

/**
 * Ends the requests, viewers and watches of members who have left the room, but not of those who
 * aren't in its member list yet. Registered members who have only lost their connection continue
 * when they return. For guests, only an existing link proves that they are the same person.
 */
export function followDepartures(): void {
  const participants = (): readonly Watching[] => {
    const { requests, viewers, watches } = roomCameras;
    return [...requests, ...viewers, ...watches];
  };
  // Nobody else ever gets the id of a registered member. Members who have only sent a request will ask again.
  const mayReturn = (one: Watching) =>
    isRegistered(one.nameId) && !roomCameras.requests.some((asking) => asking === one);
  const isUnreachable = (one: Watching) => !mayReturn(one) && !stillHasId(one) && !hasLink(one);
  const isAbsent = (one: Watching) => !isUnreachable(one) && hasLeft(peerOf(one));

  reaction(
    () => participants().filter((one) => !isUnreachable(one)),
    (_, before) => endWatches(before.filter(isUnreachable)),
  );
  // Absent members have some time to return. After that they are cut off, since somebody who was
  // removed from the room could otherwise keep the picture forever.
  reaction(
    () => participants().filter(isAbsent),
    (absent, before = []) => {
      resumeWith(before.filter((one) => !absent.includes(one)));
      platform.clock.after(RECONNECT_GRACE_MS, () => endWatches(absent.filter(isAbsent)));
    },
    { equals: compareShallow },
  );
}

/**
 * Whether the two phones are still connected. If another member has the id by now, it's unclear
 * whose link that is.
 */
function hasLink({ nameId }: Watching): boolean {
  return !model.room.members.find(nameId) && roomCameras.media?.isConnectedTo(nameId) === true;
}

/** Ends everything between the user and these members. */
function endWatches(participants: readonly Watching[]): void {
  const isEnded = (one: Watching) => participants.includes(one);
  const { requests, viewers, watches } = roomCameras;
  if (participants.length === 0) return;
  roomCameras.change({ requests: requests.filter((one) => !isEnded(one)) });
  endViews(viewers.filter(isEnded));
  for (const watch of watches.filter(isEnded)) {
    if (watch.status !== 'ended') endWatch(watch, tr('camera_watch_ended'), false);
  }
}
