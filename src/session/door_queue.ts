/*
 * Maintains `room.doorRequests`, the visitors waiting at the current room's door. Each gate event
 * is read into one entry, and its status then decides whether that entry is added, renewed or
 * removed. Lists are replaced rather than changed in place.
 */
import type { DoorRequestEntry } from '../model/door';
import { model } from '../model/model';
import { sameNick } from '../model/nicknames';
import { type Data, firstOf, integerOf, mapOf, textOf } from '../text/lenient';

const ENDED = ['accepted', 'rejected', 'expired', 'cancelled'];

/** Keeps the list of those who wait at the door, by what the server says of one of them. */
export function applyV2GateEvent(event: Data): void {
  const { room } = model;
  const roomNo = textOf(event.roomNo);
  // An event without a room number is taken to be about the current room.
  if (roomNo !== '' && roomNo !== room.RoomNo) return;
  const entry = readEntry(event);
  // An event without a status counts as a new knock.
  const status = textOf(event.status).toLowerCase() || 'pending';
  if (ENDED.includes(status)) removeDoorRequest(entry);
  else if (status === 'pending' && entry.nickname) upsertDoorRequest(entry);
}

function upsertDoorRequest(entry: DoorRequestEntry): void {
  const { room } = model;
  const known = room.doorRequests.find((other) => isSame(other, entry));
  // An event that omits the request id must not erase the known one, which a decision needs.
  const renewed = { ...entry, requestId: entry.requestId || (known?.requestId ?? '') };
  room.doorRequests = known
    ? room.doorRequests.map((other) => (other === known ? renewed : other))
    : [...room.doorRequests, entry];
}

export function removeDoorRequest(ended: DoorRequestEntry): void {
  const { room } = model;
  room.doorRequests = room.doorRequests.filter((entry) => !isSame(entry, ended));
}

/** Somebody who knocks again comes with another request; an end may tell of the person alone. */
function isSame(entry: DoorRequestEntry, { requestId, nameId, nickname }: DoorRequestEntry) {
  // One match is enough. Empty ids and a name id of 0 are skipped, or unrelated visitors without
  // them would count as one person.
  return (
    (requestId !== '' && requestId === entry.requestId) ||
    (nameId > 0 && nameId === entry.nameId) ||
    sameNick(nickname, entry.nickname)
  );
}

function readEntry(event: Data): DoorRequestEntry {
  const requester = mapOf(event.requester);
  // The requester's own field comes first, then the event's column, which for `deviceKey` is
  // called `hdd`.
  const told = (key: string, older = key) => textOf(firstOf(requester, key) ?? event[older]);
  return {
    requestId: textOf(event.requestId),
    nameId: integerOf(told('nameId')),
    nickname: told('nickname'),
    icon: told('icon') || '0',
    ip: told('ip'),
    deviceKey: told('deviceKey', 'hdd'),
    cpu: told('cpu'),
    message: textOf(event.message),
  };
}
