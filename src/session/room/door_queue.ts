import { reaction } from 'mobx';
import type { DoorRequest } from '../../model/door';
import { model } from '../../model/model';
import { isSameNick } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { decodeNamed } from '../../text/decode_nickname';
import { integerOf, type JsonObject, objectOf, pickText, textOf } from '../../text/lenient_json';
import { EventConfirmations } from '../event_confirmations';
import { isStaff } from '../members/rights';

const FINAL_STATUSES = ['accepted', 'rejected', 'expired', 'cancelled'];

/**
 * Pending decisions about door requests, by request id. The event that ends a request confirms the
 * decision, too.
 */
export const doorDecisions = new EventConfirmations();

/**
 * Updates the list of waiting visitors after an event about one of them. Returns false if the visitor was
 * already listed, since some servers report all visitors again over a new connection.
 */
export function applyDoorEvent(event: JsonObject): boolean {
  const request = readDoorRequest(event);
  const status = textOf(event.status).toLowerCase() || 'pending';
  const isNew = !model.room.doorRequests.some((other) => isSameVisitor(other, request));
  if (FINAL_STATUSES.includes(status)) removeDoorRequest(request);
  else if (status === 'pending' && request.nickname) {
    removeWhenExpired(upsertDoorRequest(request), event);
  }
  return isNew;
}

/**
 * Timestamps below this are in seconds, which some servers send; current ones in milliseconds are always
 * larger.
 */
const MAX_SECONDS_TIMESTAMP = 1e11;

/**
 * Removes the request when it expires. The server also reports this, but not to a phone that is offline at
 * that time.
 */
function removeWhenExpired(request: DoorRequest, { createdAt, expiresAt }: JsonObject): void {
  const end = integerOf(expiresAt);
  const waitsMs = (end - integerOf(createdAt)) * (end < MAX_SECONDS_TIMESTAMP ? 1000 : 1);
  if (waitsMs <= 0) return;
  platform.clock.after(waitsMs, () => {
    // In the meantime, another visitor may have got the same request id, at this door or in another room.
    if (model.room.doorRequests.includes(request)) removeDoorRequest(request);
  });
}

/**
 * Clears the door requests when the user is no longer staff, since only staff are notified when requests
 * end. A user who regains their rank receives the current requests again.
 */
export function followOwnRank(): void {
  reaction(isStaff, (isStaff) => {
    if (!isStaff) model.room.doorRequests = [];
  });
}

/** Adds a request, or replaces the visitor's earlier one: a visitor who knocks again gets a new request id. */
function upsertDoorRequest(request: DoorRequest): DoorRequest {
  const { room } = model;
  const known = room.doorRequests.find((other) => isSameVisitor(other, request));
  const updated = { ...request, requestId: request.requestId || (known?.requestId ?? '') };
  room.doorRequests = known
    ? room.doorRequests.map((other) => (other === known ? updated : other))
    : [...room.doorRequests, updated];
  return updated;
}

/**
 * Whether an event has ended this request. An event with a request id doesn't end a later request by the
 * same visitor. An event without one ends all requests by its visitor.
 */
export function isEndedBy(ended: DoorRequest, request: DoorRequest): boolean {
  return ended.requestId && request.requestId
    ? ended.requestId === request.requestId
    : isSameVisitor(request, ended);
}

/** Removes the requests that an event has ended. */
export function removeDoorRequest(ended: DoorRequest): void {
  const { room } = model;
  const removed = room.doorRequests.filter((request) => isEndedBy(ended, request));
  room.doorRequests = room.doorRequests.filter((request) => !removed.includes(request));
  for (const { requestId } of removed) doorDecisions.eventReceived(requestId);
}

function isSameVisitor(request: DoorRequest, { requestId, nameId, nickname }: DoorRequest) {
  return (
    (requestId !== '' && requestId === request.requestId) ||
    (nameId > 0 && nameId === request.nameId) ||
    isSameNick(nickname, request.nickname)
  );
}

export function readDoorRequest(event: JsonObject): DoorRequest {
  const requester = objectOf(event.requester);
  const read = (key: string, older = key) => pickText(requester, key) || pickText(event, older);
  const nameId = integerOf(read('nameId'));
  return {
    requestId: textOf(event.requestId),
    nameId,
    // A visitor may really be called "null".
    ...decodeNamed(requester.nickname ?? event.nickname, nameId),
    avatarIcon: read('icon') || '0',
    ip: read('ip'),
    deviceKey: read('deviceKey', 'hdd'),
    cpu: read('cpu'),
    message: pickText(event, 'message'),
  };
}
