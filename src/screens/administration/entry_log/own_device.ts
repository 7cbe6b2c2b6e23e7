import { account } from '../../../account/account';
import { model } from '../../../model/model';
import { isSameNick } from '../../../model/nicknames';
import type { Visit } from './visit';

interface EntryLog {
  readonly visits: readonly Visit[];
  readonly roomNumber: string;
}

/** Returns a function that recognizes the user's own visits to that room by their name. */
export function ownVisitFilter(
  roomNumber: string,
): (visit: Pick<Visit, 'shownName' | 'isInside'>) => boolean {
  const { ownNickname, room } = model;
  const ownNames = account.entitlements?.names ?? [];
  return ({ shownName: name, isInside }) =>
    (isInside && roomNumber === room.number && isSameNick(name, ownNickname)) ||
    // Nobody else can enter with a protected name of the account.
    ownNames.some(({ title }) => isSameNick(name, title));
}

/**
 * Whether the visit was made from the user's own device, under any name: a ban would lock out the user
 * themselves.
 */
export function isFromOwnDevice(visit: Visit, { visits, roomNumber }: EntryLog): boolean {
  const { installId, trustKey, reputationKey } = model;
  const isOwn = ownVisitFilter(roomNumber);
  const devices = visits.filter(isOwn).map(({ device }) => device);
  const isKnown = [installId, trustKey, reputationKey, ...devices].includes(visit.device);
  return isOwn(visit) || (visit.device !== '' && isKnown);
}

/** Whether the visit came from the user's own IP address, which many others may share. */
export function isFromOwnAddress({ ip }: Visit, { visits, roomNumber }: EntryLog): boolean {
  // Some servers send a character such as "-" if they have no address.
  const hasAddress = /[\da-f]/i.test(ip);
  return hasAddress && visits.filter(ownVisitFilter(roomNumber)).some((own) => own.ip === ip);
}
