import { reaction } from 'mobx';
import type { DoorRequest } from '../../model/door';
import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { integerOf, type JsonObject, objectOf, pickText, textOf } from '../../text/lenient_json';
import { readNamed } from '../../text/read_nickname';
import { EventConfirmations } from '../event_confirmations';
import { isOfStaff } from '../members/rights';

const FINAL_STATUSES = ['accepted', 'rejected', 'expired', 'cancelled'];

/** The end of a request, told by its id, answers whoever decided on it. */
export const doorDecisions = new EventConfirmations();

/**
 * Keeps the list of those who wait at the door, by what the server says of one of them. False for who is in it
 * already: over a new connection some servers tell them all again.
 */
export function applyDoorEvent(event: JsonObject): boolean {
  const request = readRequest(event);
  const status = textOf(event.status).toLowerCase() || 'pending';
  const isNew = !model.room.doorRequests.some((other) => isSameVisitor(other, request));
  if (FINAL_STATUSES.includes(status)) removeDoorRequest(request);
  else if (status === 'pending' && request.nickname) {
    removeWhenExpired(upsertDoorRequest(request), event);
  }
  return isNew;
}

/** No time of day is so small, told in milliseconds: some servers count seconds. */
const MAX_SECONDS_TIMESTAMP = 1e11;

/** A phone that is cut off then hears nothing of the end. */
function removeWhenExpired(request: DoorRequest, { createdAt, expiresAt }: JsonObject): void {
  const end = integerOf(expiresAt);
  const waitsMs = (end - integerOf(createdAt)) * (end < MAX_SECONDS_TIMESTAMP ? 1000 : 1);
  if (waitsMs <= 0) return;
  platform.clock.after(waitsMs, () => {
    // By then its number may be another's, at this door or the next one.
    if (model.room.doorRequests.includes(request)) removeDoorRequest(request);
  });
}

/** Only staff hears how the requests end. Who gets the rank back is told anew who waits. */
export function followOwnRank(): void {
  reaction(isOfStaff, (isStaff) => {
    if (!isStaff) model.room.doorRequests = [];
  });
}

/** Somebody who knocks again comes with another request. */
function upsertDoorRequest(request: DoorRequest): DoorRequest {
  const { room } = model;
  const known = room.doorRequests.find((other) => isSameVisitor(other, request));
  const updated = { ...request, requestId: request.requestId || (known?.requestId ?? '') };
  room.doorRequests = known
    ? room.doorRequests.map((other) => (other === known ? updated : other))
    : [...room.doorRequests, updated];
  return updated;
}

/** An end may tell of the person alone; one that names a request ends no later one of theirs. */
export function removeDoorRequest(ended: DoorRequest): void {
  const { room } = model;
  const isEnded = (request: DoorRequest) =>
    ended.requestId && request.requestId
      ? ended.requestId === request.requestId
      : isSameVisitor(request, ended);
  const removed = room.doorRequests.filter(isEnded);
  room.doorRequests = room.doorRequests.filter((request) => !removed.includes(request));
  for (const { requestId } of removed) doorDecisions.eventReceived(requestId);
}

function isSameVisitor(request: DoorRequest, { requestId, nameId, nickname }: DoorRequest) {
  return (
    (requestId !== '' && requestId === request.requestId) ||
    (nameId > 0 && nameId === request.nameId) ||
    sameNick(nickname, request.nickname)
  );
}

export function readRequest(event: JsonObject): DoorRequest {
  const requester = objectOf(event.requester);
  const read = (key: string, older = key) => pickText(requester, key) || pickText(event, older);
  const nameId = integerOf(read('nameId'));
  return {
    requestId: textOf(event.requestId),
    nameId,
    // Somebody may be called "null".
    ...readNamed(requester.nickname ?? event.nickname, nameId),
    avatarIcon: read('icon') || '0',
    ip: read('ip'),
    deviceKey: read('deviceKey', 'hdd'),
    cpu: read('cpu'),
    message: pickText(event, 'message'),
  };
}
