import { reaction } from 'mobx';
import type { DoorRequest } from '../../model/door';
import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';
import { type Data, integerOf, mapOf, pickText, textOf } from '../../text/lenient';
import { isOfStaff } from '../members/rights';
import { Proofs } from '../proofs';
import { currentSession } from '../room_session';

const ENDED = ['accepted', 'rejected', 'expired', 'cancelled'];

/** The end of a request, told by its id, answers whoever decided on it. */
export const doorDecisions = new Proofs();

/** Keeps the list of those who wait at the door, by what the server says of one of them. */
export function applyDoorEvent(event: Data): void {
  const request = readRequest(event);
  const status = textOf(event.status).toLowerCase() || 'pending';
  if (ENDED.includes(status)) removeDoorRequest(request);
  else if (status === 'pending' && request.nickname) upsertDoorRequest(request);
}

/**
 * Only staff hears how the requests end, and only over this connection. Who gets the rank back, or another
 * connection, is told anew who waits.
 */
export function followDoor(): void {
  reaction(
    () => (isOfStaff() ? currentSession() : null),
    (_, before) => {
      if (before) model.room.doorRequests = [];
    },
  );
}

function upsertDoorRequest(request: DoorRequest): void {
  const { room } = model;
  const known = room.doorRequests.find((other) => isSame(other, request));
  const renewed = { ...request, requestId: request.requestId || (known?.requestId ?? '') };
  room.doorRequests = known
    ? room.doorRequests.map((other) => (other === known ? renewed : other))
    : [...room.doorRequests, request];
}

export function removeDoorRequest(ended: DoorRequest): void {
  const { room } = model;
  const gone = room.doorRequests.filter((request) => isSame(request, ended));
  room.doorRequests = room.doorRequests.filter((request) => !gone.includes(request));
  for (const { requestId } of gone) doorDecisions.prove(requestId);
}

/** Somebody who knocks again comes with another request; an end may tell of the person alone. */
function isSame(request: DoorRequest, { requestId, nameId, nickname }: DoorRequest) {
  return (
    (requestId !== '' && requestId === request.requestId) ||
    (nameId > 0 && nameId === request.nameId) ||
    sameNick(nickname, request.nickname)
  );
}

export function readRequest(event: Data): DoorRequest {
  const requester = mapOf(event.requester);
  const told = (key: string, older = key) => pickText(requester, key) || pickText(event, older);
  return {
    requestId: textOf(event.requestId),
    nameId: integerOf(told('nameId')),
    // Somebody may be called "null".
    nickname: textOf(requester.nickname ?? event.nickname),
    avatarIcon: told('icon') || '0',
    ip: told('ip'),
    deviceKey: told('deviceKey', 'hdd'),
    cpu: told('cpu'),
    message: pickText(event, 'message'),
  };
}
