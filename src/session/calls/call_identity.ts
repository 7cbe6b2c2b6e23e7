import { isRegistered } from '../../model/people';
import type { Person } from '../member_reader';
import { isSamePeer, peerOf } from '../members/peers';

/** By what a call is known: a server that was restarted gives its number to another one. */
export interface CallIdentity {
  readonly callId: string;
  readonly peer: Person;
}

export function isSameCall(one: CallIdentity | null, other: CallIdentity | null): boolean {
  if (!one || one.callId !== other?.callId) return false;
  // A guest's id may be new: without their name, the number alone tells.
  const hasNoName = ({ nameId, nickname }: Person) =>
    !isRegistered(nameId) && ['', `#${nameId}`].includes(nickname);
  return [one.peer, other.peer].some(hasNoName) || isSamePeer(peerOf(one.peer), peerOf(other.peer));
}
