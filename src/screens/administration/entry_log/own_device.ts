import { account } from '../../../account/account';
import { model } from '../../../model/model';
import { sameNick } from '../../../model/nicknames';
import type { Visit } from './visit';

interface EntryLog {
  readonly visits: readonly Visit[];
  readonly roomNumber: string;
}

/** Whether a visit to that room was the user's, by its name. */
export function isOwnIn(
  roomNumber: string,
): (visit: Pick<Visit, 'shownName' | 'isInside'>) => boolean {
  const { ownNickname, room } = model;
  const ownNames = account.possessions?.names ?? [];
  return ({ shownName: name, isInside }) =>
    (isInside && roomNumber === room.number && sameNick(name, ownNickname)) ||
    // Nobody else can come by a name of the account.
    ownNames.some(({ title }) => sameNick(name, title));
}

/**
 * Whether the visit to that room was made with the phone in the user's hand, under whatever name: its
 * ban would shut them out themselves.
 */
export function isOfOwnDevice(visit: Visit, { visits, roomNumber }: EntryLog): boolean {
  const { installId, trustKey, reputationKey } = model;
  const isOwn = isOwnIn(roomNumber);
  const devices = visits.filter(isOwn).map(({ device }) => device);
  const isKnown = [installId, trustKey, reputationKey, ...devices].includes(visit.device);
  return isOwn(visit) || (visit.device !== '' && isKnown);
}

/** Whether it came from the user's address, which many others may have, too. */
export function isOfOwnAddress({ ip }: Visit, { visits, roomNumber }: EntryLog): boolean {
  // Some servers write a sign for none.
  const hasAddress = /[\da-f]/i.test(ip);
  return hasAddress && visits.filter(isOwnIn(roomNumber)).some((own) => own.ip === ip);
}
