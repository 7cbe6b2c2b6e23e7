import { isRegistered } from '../../model/name_ids';
import type { Person } from '../member_reader';
import { isSamePeer, peerOf } from '../members/peers';

/** Identifies a call. The id alone isn't enough, since a server reuses ids after a restart. */
export interface CallIdentity {
  readonly callId: string;
  readonly peer: Person;
}

export function isSameCall(one: CallIdentity | null, other: CallIdentity | null): boolean {
  if (!one || one.callId !== other?.callId) return false;
  // Guests get a new id when they reconnect. If a guest's name is unknown, too, only the call ids can
  // be compared.
  const hasNoName = ({ nameId, nickname }: Person) =>
    !isRegistered(nameId) && ['', `#${nameId}`].includes(nickname);
  return [one.peer, other.peer].some(hasNoName) || isSamePeer(peerOf(one.peer), peerOf(other.peer));
}
