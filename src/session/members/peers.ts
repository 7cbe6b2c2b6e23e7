import { when } from 'mobx';
import type { Peer } from '../../model/conversations';
import type { Member } from '../../model/members';
import { model } from '../../model/model';
import { normNick, sameNick } from '../../model/nicknames';
import { isRegistered } from '../../model/people';
import type { PeerSignal } from '../../remote/peer_signal';
import type { Person } from '../member_reader';
import { currentSession, type RoomSession } from '../room_session';
import { sendSignal } from '../signals';

// Who somebody is in private. Registered people have an id for good. A guest is whoever bears the
// nickname now: their id holds for one connection, and after a restart of the server it is another guest's.

export function peerOf({ nameId, nickname }: Person): Peer {
  return { peerNameId: nameId, peerNickname: nickname };
}

export function personOfPeer({ peerNameId, peerNickname }: Peer): Person {
  return { nameId: peerNameId, nickname: peerNickname };
}

/** By whatever the server has told of both. */
export function isSamePeer(one: Peer, other: Peer): boolean {
  const ids = [one.peerNameId, other.peerNameId];
  const isNameless = one.peerNickname === '' || other.peerNickname === '';
  return (isNameless || ids.some(isRegistered)) && !ids.includes(0)
    ? one.peerNameId === other.peerNameId
    : sameNick(one.peerNickname, other.peerNickname);
}

/** By this a peer is the same one over all connections. */
export function keyOfPeer({ peerNameId, peerNickname }: Peer): string {
  // Somebody may be called "104"; no nickname begins with a blank.
  return isRegistered(peerNameId) ? ` ${peerNameId}` : normNick(peerNickname);
}

/** The peer among those in the room. Whoever draws it follows the members. */
export function memberOf(peer: Peer): Member | undefined {
  const { members } = model.room;
  members.observed();
  if (isRegistered(peer.peerNameId) || !peer.peerNickname) return members.find(peer.peerNameId);
  return members.namesakes(peer.peerNickname).find((one) => isSamePeer(peerOf(one), peer));
}

/** Some servers don't tell all of who does something: the room's list has it, if maybe a moment later. */
export function completePerson({ nameId, nickname }: Person): Person {
  const { members } = model.room;
  const member = nameId ? members.find(nameId) : members.findByNickname(nickname);
  return {
    nameId: nameId || (member?.nameId ?? 0),
    nickname: nickname || (member?.nickname ?? nickname),
  };
}

/**
 * Who did something under that id, among the members. Whoever bears a guest's name by now, under another one, may be
 * somebody else: what they look like, and what they are here, is theirs alone.
 */
export function memberUnderId(person: Person): Member | undefined {
  return withSameId(memberOf(peerOf(person)), person);
}

/** The same as they were when they were last here, or are now. */
export function lastSeen(person: Person): Member | undefined {
  const member = model.room.members.findMet(person.nickname, person.nameId);
  return member && isSamePeer(peerOf(member), peerOf(person))
    ? withSameId(member, person)
    : undefined;
}

function withSameId(member: Member | undefined, { nameId }: Person): Member | undefined {
  return nameId === 0 || member?.nameId === nameId ? member : undefined;
}

/** Whoever has only lost their connection is back in the room by then, also if they load the page anew. */
export const RECONNECT_GRACE_MS = 25_000;

/** Whether the peer is no longer there; nobody knows before the list has come. */
export function hasLeft(peer: Peer): boolean {
  return !memberOf(peer) && model.room.members.size > 0;
}

/** The id under which the peer can be reached now, 0 for a guest who is not here. */
export function reachableIdOf(peer: Peer): number {
  if (isRegistered(peer.peerNameId)) return peer.peerNameId;
  const member = memberOf(peer);
  return member && currentSession()?.knowsMembers ? member.nameId : 0;
}

/** Waits until the server has told whether the peer is there, and under which id: over a new connection it takes a moment. */
export async function waitForPeer(peer: Peer, session: RoomSession): Promise<void> {
  await when(() => reachableIdOf(peer) !== 0 || session.knowsMembers || !session.isCurrent);
}

/** The id that the person has in the room by now: a guest comes back to it under another one. */
export function currentIdOf(person: Person): number {
  return memberOf(peerOf(person))?.nameId ?? person.nameId;
}

/**
 * Whether that person still has the id under which the user has let them see or hear something. That goes with
 * a guest's connection, and not with their name: anybody can take it.
 */
export function stillHasId(person: Person): boolean {
  const holder = model.room.members.findObserved(person.nameId);
  return holder !== undefined && isSamePeer(peerOf(holder), peerOf(person));
}

/**
 * Tells the person's device something, and nobody else's. Over a new connection that waits until the server has
 * told who is there: another guest may have the id by now. Only that it is over may hear whoever bears the name.
 */
export async function signalPerson(
  person: Person,
  signal: Omit<PeerSignal, 'toNameId'>,
): Promise<void> {
  const session = currentSession();
  const isIdCurrent = isRegistered(person.nameId) || session?.knowsMembers;
  if (!isIdCurrent && session) await waitForPeer(peerOf(person), session);
  const nameId = signal.kind === 'bye' ? currentIdOf(person) : person.nameId;
  const isKnown = model.room.members.find(nameId) !== undefined;
  const belongsToAnother = isKnown && !stillHasId({ ...person, nameId });
  if (session?.isCurrent && !belongsToAnother) await sendSignal({ ...signal, toNameId: nameId });
}
