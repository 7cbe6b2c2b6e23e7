import { when } from 'mobx';
import type { Peer } from '../../model/conversations';
import type { Member } from '../../model/members';
import { model } from '../../model/model';
import { isRegistered } from '../../model/name_ids';
import { isSameNick, normNick } from '../../model/nicknames';
import type { PeerSignal } from '../../remote/peer_signal';
import type { Person } from '../member_reader';
import { currentSession, type RoomSession } from '../room_session';
import { sendSignal } from '../signals';

// How people are identified in private conversations: registered people by their id, guests by their
// current nickname. A guest's id is valid for one connection, and may belong to somebody else after a
// server restart.

export function peerOf({ nameId, nickname }: Person): Peer {
  return { peerNameId: nameId, peerNickname: nickname };
}

export function personOfPeer({ peerNameId, peerNickname }: Peer): Person {
  return { nameId: peerNameId, nickname: peerNickname };
}

/**
 * Compares the ids if one of the two people is registered, otherwise the nicknames. If an id or a nickname
 * is missing, compares what both people have.
 */
export function isSamePeer(one: Peer, other: Peer): boolean {
  const ids = [one.peerNameId, other.peerNameId];
  const isNameless = one.peerNickname === '' || other.peerNickname === '';
  return (isNameless || ids.some(isRegistered)) && !ids.includes(0)
    ? one.peerNameId === other.peerNameId
    : isSameNick(one.peerNickname, other.peerNickname);
}

/** Returns a key for the peer that stays the same over all connections. */
export function keyOfPeer({ peerNameId, peerNickname }: Peer): string {
  // The space distinguishes an id from a nickname such as "104", since nicknames never begin with a space.
  return isRegistered(peerNameId) ? ` ${peerNameId}` : normNick(peerNickname);
}

/** The peer's entry in the member list. */
export function memberOf(peer: Peer): Member | undefined {
  const { members } = model.room;
  if (isRegistered(peer.peerNameId) || !peer.peerNickname) return members.find(peer.peerNameId);
  return members.namesakes(peer.peerNickname).find((one) => isSamePeer(peerOf(one), peer));
}

/**
 * Adds a missing id or nickname from the member list, since some servers send only one of the two. The
 * list may arrive a moment later.
 */
export function completePerson({ nameId, nickname }: Person): Person {
  const { members } = model.room;
  const member = nameId ? members.find(nameId) : members.findByNickname(nickname);
  return {
    nameId: nameId || (member?.nameId ?? 0),
    nickname: nickname || (member?.nickname ?? nickname),
  };
}

/**
 * Returns the member with the person's name and, if known, the same id. Without the id, it could be
 * somebody else who has taken a guest's name, and has another look and rank.
 */
export function memberWithSameId(person: Person): Member | undefined {
  return withSameId(memberOf(peerOf(person)), person);
}

/** The person's last known entry in the member list, even if they have left. */
export function lastKnownMember(person: Person): Member | undefined {
  const member = model.room.members.findPresentOrPast(person.nickname, person.nameId);
  return member && isSamePeer(peerOf(member), peerOf(person))
    ? withSameId(member, person)
    : undefined;
}

function withSameId(member: Member | undefined, { nameId }: Person): Member | undefined {
  return nameId === 0 || member?.nameId === nameId ? member : undefined;
}

/**
 * How long to wait for somebody who may only have lost the connection. Enough to return to the room,
 * even if the page has to reload.
 */
export const RECONNECT_GRACE_MS = 25_000;

/** Whether the peer has left the room; false until the member list has arrived. */
export function hasLeft(peer: Peer): boolean {
  return !memberOf(peer) && model.room.members.size > 0;
}

/** The id under which the peer can be reached now; 0 for a guest who isn't in the room. */
export function reachableIdOf(peer: Peer): number {
  if (isRegistered(peer.peerNameId)) return peer.peerNameId;
  const member = memberOf(peer);
  return member && currentSession()?.hasMemberList ? member.nameId : 0;
}

/**
 * Waits until it is known whether the peer is in the room, and under which id. After a reconnect
 * this takes a moment.
 */
export async function waitForPeer(peer: Peer, session: RoomSession): Promise<void> {
  await when(() => reachableIdOf(peer) !== 0 || session.hasMemberList || !session.isCurrent);
}

/** The person's current id in the room. Guests get a new one when they reconnect. */
export function currentIdOf(person: Person): number {
  return memberOf(peerOf(person))?.nameId ?? person.nameId;
}

/**
 * Whether the person still has the id under which the user allowed them to see or hear something. A
 * guest's permission belongs to the connection, and not to the name, which anybody can take.
 */
export function stillHasId(person: Person): boolean {
  const holder = model.room.members.find(person.nameId);
  return holder !== undefined && isSamePeer(peerOf(holder), peerOf(person));
}

/**
 * Sends a signal only to this person's device. After a reconnect, waits for the member list first,
 * since another guest may have the id by now. Only a "bye" is sent to whoever has the person's name
 * now.
 */
export async function signalPerson(
  person: Person,
  signal: Omit<PeerSignal, 'toNameId'>,
): Promise<void> {
  const session = currentSession();
  const isIdCurrent = isRegistered(person.nameId) || session?.hasMemberList;
  if (!isIdCurrent && session) await waitForPeer(peerOf(person), session);
  const nameId = signal.kind === 'bye' ? currentIdOf(person) : person.nameId;
  const isKnown = model.room.members.find(nameId) !== undefined;
  const belongsToAnother = isKnown && !stillHasId({ ...person, nameId });
  if (session?.isCurrent && !belongsToAnother) await sendSignal({ ...signal, toNameId: nameId });
}
