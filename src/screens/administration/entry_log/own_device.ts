import { account } from '../../../account/account';
import { model } from '../../../model/model';
import { isSameNick } from '../../../model/nicknames';
import type { Visit } from './visit';

interface EntryLog {
  readonly visits: readonly Visit[];
  readonly roomNumber: string;
}

/** Returns a function that recognizes the user's own visits to a room by their nickname. */
export function ownVisitFilter(
  roomNumber: string,
): (visit: Pick<Visit, 'shownName' | 'isInside'>) => boolean {
  const { ownNickname, room } = model;
  const ownNames = account.entitlements?.names ?? [];
  return ({ shownName: name, isInside }) =>
    (isInside && roomNumber === room.number && isSameNick(name, ownNickname)) ||
    // Nobody else can enter with one of the account's protected names.
    ownNames.some(({ title }) => isSameNick(name, title));
}

/**
 * Whether the visit was made from the user's own device, under any name. Banning that device would lock out the
 * user.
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
  // If they don't know the address, some servers send a placeholder such as "-".
  const hasAddress = /[\da-f]/i.test(ip);
  return hasAddress && visits.filter(ownVisitFilter(roomNumber)).some((own) => own.ip === ip);
}
