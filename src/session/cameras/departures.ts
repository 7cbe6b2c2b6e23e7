import { compareShallow, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { isRegistered } from '../../model/people';
import { platform } from '../../platform/platform';
import { hasLeft, peerOf, RECONNECT_GRACE_MS, stillHasId } from '../members/peers';
import { endWatch, resumeWith } from './own_watches';
import { endViews, roomCameras, type Watching } from './room_cameras';

/**
 * Whoever has left sees nothing, and asks for nothing; the room's list may not have them yet. Who has only lost
 * their connection goes on when they are back. For guests only the link proves that they are the same.
 */
export function followDepartures(): void {
  const participants = (): readonly Watching[] => {
    const { requests, viewers, watches } = roomCameras;
    return [...requests, ...viewers, ...watches];
  };
  // Their id is nobody else's. Who has only asked will ask again.
  const mayReturn = (one: Watching) =>
    isRegistered(one.nameId) && !roomCameras.requests.some((asking) => asking === one);
  const isUnreachable = (one: Watching) => !mayReturn(one) && !stillHasId(one) && !hasLink(one);
  const isAbsent = (one: Watching) => !isUnreachable(one) && hasLeft(peerOf(one));

  reaction(
    () => participants().filter((one) => !isUnreachable(one)),
    (_, before) => endWatches(before.filter(isUnreachable)),
  );
  // Whoever was removed could keep the picture for ever.
  reaction(
    () => participants().filter(isAbsent),
    (gone, before = []) => {
      resumeWith(before.filter((one) => !gone.includes(one)));
      platform.clock.after(RECONNECT_GRACE_MS, () => endWatches(gone.filter(isAbsent)));
    },
    { equals: compareShallow },
  );
}

/** Whether the two have a link of their own. Where another one has the id, nobody could tell whose it is. */
function hasLink({ nameId }: Watching): boolean {
  return !model.room.members.find(nameId) && roomCameras.media?.isConnectedTo(nameId) === true;
}

/** There is nothing more between the user and these. */
function endWatches(gone: readonly Watching[]): void {
  const isEnded = (one: Watching) => gone.includes(one);
  const { requests, viewers, watches } = roomCameras;
  if (gone.length === 0) return;
  roomCameras.change({ requests: requests.filter((one) => !isEnded(one)) });
  endViews(viewers.filter(isEnded));
  for (const watch of watches.filter(isEnded)) {
    if (watch.status !== 'ended') endWatch(watch, tr('camera_watch_ended'), false);
  }
}
