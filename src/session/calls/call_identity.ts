import { isRegistered } from '../../model/name_ids';
import type { Person } from '../member_reader';
import { isSamePeer, peerOf } from '../members/peers';

/** Identifies a call. Its id alone isn't enough, since a restarted server uses the same ids again. */
export interface CallIdentity {
  readonly callId: string;
  readonly peer: Person;
}

export function isSameCall(one: CallIdentity | null, other: CallIdentity | null): boolean {
  if (!one || one.callId !== other?.callId) return false;
  // A guest may have a new id: if their name is unknown, only the ids of the calls can be compared.
  const hasNoName = ({ nameId, nickname }: Person) =>
    !isRegistered(nameId) && ['', `#${nameId}`].includes(nickname);
  return [one.peer, other.peer].some(hasNoName) || isSamePeer(peerOf(one.peer), peerOf(other.peer));
}
