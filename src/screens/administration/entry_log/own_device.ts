import { account } from '../../../account/account';
import { model } from '../../../model/model';
import { sameNick } from '../../../model/nicknames';
import type { Visit } from './visit';

/**
 * Whether the visit to that room was made with the phone in the user's hand, under whatever name: its
 * ban would shut them out themselves.
 */
export function isOfOwnDevice(
  visit: Visit,
  { visits, roomNumber }: { readonly visits: readonly Visit[]; readonly roomNumber: string },
): boolean {
  const { ownNickname, room, installId, trustKey, reputationKey } = model;
  const ownNames = account.possessions?.names ?? [];
  const isOwn = ({ name, isInside }: Visit) =>
    (isInside && roomNumber === room.number && sameNick(name, ownNickname)) ||
    // Nobody else can come by a name of the account.
    ownNames.some(({ title }) => sameNick(name, title));
  const devices = visits.filter(isOwn).map(({ device }) => device);
  const isKnown = [installId, trustKey, reputationKey, ...devices].includes(visit.device);
  return isOwn(visit) || (visit.device !== '' && isKnown);
}
