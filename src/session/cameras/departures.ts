import { compareShallow, reaction } from 'mobx';
import { model } from '../../model/model';
import { isRegistered } from '../../model/name_ids';
import { platform } from '../../platform/platform';
import { hasLeft, peerOf, RECONNECT_GRACE_MS, stillHasId } from '../members/peers';
import { endWatch, restoreLinks } from './own_watches';
import { disconnectViewers, roomCameras, type WatchParticipant } from './room_cameras';

/**
 * Ends camera requests and connections with members who have left the room, but not with those who
 * aren't in the member list yet. Registered members who have only lost their connection continue when
 * they return. Guests continue only over an existing link, which proves that they are the same person.
 */
export function followDepartures(): void {
  const participants = (): readonly WatchParticipant[] => {
    const { requests, viewers, watches } = roomCameras;
    return [...requests, ...viewers, ...watches];
  };
  // The id of a registered member is never given to somebody else. Members who have only sent a request
  // don't count, since they will ask again.
  const mayReturn = (one: WatchParticipant) =>
    isRegistered(one.nameId) && !roomCameras.requests.some((asking) => asking === one);
  const isUnreachable = (one: WatchParticipant) =>
    !mayReturn(one) && !stillHasId(one) && !hasLink(one);
  const isAbsent = (one: WatchParticipant) => !isUnreachable(one) && hasLeft(peerOf(one));

  reaction(
    () => participants().filter((one) => !isUnreachable(one)),
    (_, before) => endWatches(before.filter(isUnreachable)),
  );
  // Absent members have some time to return. Then they are disconnected, or somebody who was removed
  // from the room could keep watching forever.
  reaction(
    () => participants().filter(isAbsent),
    (absent, before = []) => {
      restoreLinks(before.filter((one) => !absent.includes(one)));
      platform.clock.after(RECONNECT_GRACE_MS, () => endWatches(absent.filter(isAbsent)));
    },
    { equals: compareShallow },
  );
}

/**
 * Whether the two phones are still connected. False if the id is in the member list again: it may
 * belong to somebody else by now.
 */
function hasLink({ nameId }: WatchParticipant): boolean {
  return !model.room.members.find(nameId) && roomCameras.media?.isConnectedTo(nameId) === true;
}

/** Ends all camera requests and connections between the user and these members. */
function endWatches(participants: readonly WatchParticipant[]): void {
  const isEnded = (one: WatchParticipant) => participants.includes(one);
  const { requests, viewers, watches } = roomCameras;
  if (participants.length === 0) return;
  roomCameras.update({ requests: requests.filter((one) => !isEnded(one)) });
  disconnectViewers(viewers.filter(isEnded));
  watches.filter(isEnded).forEach(endWatch);
}
