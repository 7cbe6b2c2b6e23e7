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
  const everybody = (): readonly Watching[] => {
    const { requests, viewers, watches } = roomCameras;
    return [...requests, ...viewers, ...watches];
  };
  // Their id is nobody else's. Who has only asked will ask again.
  const isAwaited = (one: Watching) =>
    isRegistered(one.nameId) && !roomCameras.requests.some((asking) => asking === one);
  const isAlone = (one: Watching) => !isAwaited(one) && !stillHasId(one) && !isReached(one);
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
      platform.clock.after(RECONNECT_GRACE_MS, () => part(gone.filter(isGone)));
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
