import { optional, text } from '../protocol/fields';
import { Push } from '../protocol/push';
import { Refusal } from '../protocol/refusal';
import { refusalText } from '../protocol/refusal_text';
import { Member } from '../rooms/member';
import {
  ADMIN_RANK,
  type Authority,
  MEMBER_RANK,
  OWNER_RANK,
  roomAuthority,
  serviceAuthority,
} from '../rooms/rights';
import type { Room } from '../rooms/room';
import { isSameNickname } from '../shared/nicknames';
import { managesRoom } from '../state/accounts';
import { entranceNamed } from '../state/entrances';
import { FIRST_GUEST_ID } from '../state/names';
import type { ServiceState } from '../state/service_state';
import { forSession, type Operations, Reply } from './caller';
import type { Identity, Session } from './session';

/**
 * Throws unless the user has proved that a protected name is theirs: with the name's account, its password,
 * or a device on which the password was entered before.
 */
function requireNameOwner(state: ServiceState, identity: Identity, password: string): void {
  if (identity.nameId >= FIRST_GUEST_ID || identity.accountSession) return;
  const name = state.names.get(identity.nameId);
  if (!name) throw new Refusal('NAME_NOT_FOUND');
  const { device } = identity.origin;
  if (password === '') {
    if (!name.devices.has(device)) throw new Refusal('NAME_PASSWORD_REQUIRED');
    return;
  }
  if (!state.passwordThrottle.checkName(name, identity.origin, password)) {
    throw new Refusal('NAME_PASSWORD_INVALID');
  }
  if (device) name.devices.add(device);
}

function authorityFor(
  state: ServiceState,
  room: Room,
  identity: Identity,
  password: string,
): Authority {
  const { nameId, nickname, origin } = identity;
  const serviceRank = state.names.get(nameId)?.serviceRank;
  if (serviceRank) return serviceAuthority(serviceRank);
  const account = state.accounts.ownerOf(nameId);
  if (account && managesRoom(account, room.number)) return roomAuthority(OWNER_RANK);
  const ownAuthority = room.staff.authorityOf(nameId, origin);
  if (password === '') return ownAuthority;
  // A staff account's password is only valid with its nickname, so each pair counts as a separate guess.
  const attempt = `${password} of ${nickname}`;
  const passwordAuthority = state.passwordThrottle.check(
    `room ${room.number}`,
    origin,
    attempt,
    () => {
      const staffAuthority = room.staff.authorityWith(nickname, password, origin);
      const rank = Math.max(
        room.passwords.rankFor(password),
        state.roots.rankFor(room.number, nickname, password),
      );
      const authority = rank > staffAuthority.rank ? roomAuthority(rank) : staffAuthority;
      return authority.rank > 0 && authority;
    },
  );
  return passwordAuthority && passwordAuthority.rank > ownAuthority.rank
    ? passwordAuthority
    : ownAuthority;
}

/**
 * Finds another member with the same nickname. Clients identify members by
 * nickname, so it must be unique in a room.
 */
function findNamesake<Named extends Pick<Identity, 'nameId' | 'nickname'>>(
  others: Iterable<Named>,
  { nameId, nickname }: Identity,
): Named | undefined {
  return [...others].find(
    (other) => other.nameId !== nameId && isSameNickname(other.nickname, nickname),
  );
}

/**
 * Throws if the nickname is taken. For moderators, only a member of the same or a higher rank counts: others
 * are disconnected, so that a guest can't keep out a moderator by taking their nickname.
 */
function requireNicknameFreeInRoom(room: Room, identity: Identity, { rank }: Authority): void {
  const inside = findNamesake(room.members.values(), identity);
  const isTaken =
    rank >= ADMIN_RANK
      ? inside && inside.rank >= rank
      : inside || findNamesake(room.reconnectGrace.withReservedNames, identity);
  if (isTaken) throw new Refusal('NAME_ACTIVE_ELSEWHERE');
}

function sessionReplacedPush({ locale }: Session): Push {
  const code = 'SESSION_REPLACED';
  return new Push('ERR', { code, message: refusalText(code, locale) });
}

/** Cancels earlier requests at any door, since a name can only wait at one door at a time. */
function cancelEarlierDoorRequests(
  state: ServiceState,
  session: Session,
  { nameId }: Identity,
): void {
  for (const { door } of state.rooms.values())
    door.replaceConnection(nameId, sessionReplacedPush(session));
}

/**
 * Disconnects an earlier session with the same name and device: its connection was lost, or
 * the client was opened twice. That client receives the reason; otherwise it would
 * reconnect, and disconnect the new session in turn.
 */
function disconnectEarlierSession(state: ServiceState, session: Session, identity: Identity): void {
  const { nameId, origin } = identity;
  const earlier = state.findMember(nameId);
  const isSameSession = earlier === session.member;
  if (earlier && !isSameSession && (!origin.device || earlier.origin.device !== origin.device)) {
    throw new Refusal('NAME_ACTIVE_ELSEWHERE');
  }
  if (earlier && !isSameSession) state.holdForReconnect(earlier);
  earlier?.room?.leave(earlier);
  if (!isSameSession) earlier?.disconnect?.(sessionReplacedPush(session));
  cancelEarlierDoorRequests(state, session, identity);
}

function enter(
  state: ServiceState,
  session: Session,
  identity: Identity,
  room: Room,
  authority: Authority,
): object {
  requireNicknameFreeInRoom(room, identity, authority);
  const namesake = findNamesake(room.members.values(), identity);
  if (namesake) {
    room.leave(namesake);
    namesake.disconnect?.(sessionReplacedPush(session));
  }
  disconnectEarlierSession(state, session, identity);
  const name = state.names.get(identity.nameId);
  const profile = name && state.profiles.of(name.nameId);
  if (name) name.uses += 1;
  const member = new Member({
    ...identity,
    tier: name?.tier ?? 0,
    // The effect chosen in the profile, or the one bought for the name, or the one that came with it.
    entrance:
      entranceNamed(profile?.facts.entranceEffect ?? '') ??
      state.store.entranceOf(identity.nameId) ??
      name?.entrance,
    look: profile,
    statusText: profile?.facts.status,
    authority,
    receive: (push) => session.connection.send(push.frame),
    disconnect: (lastWord) => session.connection.close(lastWord?.frame),
  });
  room.join(member);
  session.member = member;
  session.waiting = undefined;
  if (session.voice) session.voice.member = member;
  // Runs after the reply to this request has been sent, since the client only opens the room then.
  queueMicrotask(() => state.calls.resume(member));
  return room.stateFor(member);
}

export function leaveRoomOrDoor(session: Session): void {
  session.member?.room?.leave(session.member);
  session.waiting?.room.door.cancel(session.waiting.requestId);
  session.waiting = undefined;
}

export const entry: Operations = {
  ROOM_JOIN: forSession(
    {
      roomNo: text(20),
      namePassword: optional(text(200)),
      passName: optional(text(200)),
      roomPassword: optional(text(200)),
      passRoom: optional(text(200)),
    },
    ({ state, session, identity }, request) => {
      const { nameId, origin } = identity;
      const room = state.room(request.roomNo);
      if (session.member?.room === room) {
        return new Reply('ROOM_STATE', room.stateFor(session.member));
      }
      requireNameOwner(state, identity, request.namePassword ?? request.passName ?? '');
      state.rateLimits.require(identity, 'entry');
      const roomPassword = request.roomPassword ?? request.passRoom ?? '';
      const authority = authorityFor(state, room, identity, roomPassword);
      const isBanned = [room, state.bans].some((bans) => bans.isBanned(authority, nameId, origin));
      if (isBanned) throw new Refusal('BANNED');

      const { lock, lockMessage } = room.settings;
      // Members who were admitted may reconnect during the same stay without knocking again. If the room was
      // closed while they were inside, they may return, too.
      const isReturning = room.members.has(nameId) || room.reconnectGrace.canReturn(nameId);
      const wasInside = isReturning && room.reconnectGrace.wasInsideAtClosing(nameId);
      if (lock === 'closed' && authority.rank < MEMBER_RANK && !wasInside) {
        room.reconnectGrace.forget(identity.nameId);
        const wrongPasswordText =
          roomPassword && refusalText('ROOM_PASSWORD_WRONG', session.locale);
        throw new Refusal('ROOM_LOCKED', wrongPasswordText || lockMessage || undefined);
      }
      requireNicknameFreeInRoom(room, identity, authority);
      const mustKnock = lock === 'door' && authority.rank < ADMIN_RANK && !isReturning;
      if (mustKnock) state.rateLimits.require(identity, 'knock');
      leaveRoomOrDoor(session);
      if (mustKnock) {
        cancelEarlierDoorRequests(state, session, identity);
        const requestId = room.door.knock({
          ...identity,
          authority,
          receive: (push) => session.connection.send(push.frame),
          enter: () => {
            const roomState = enter(state, session, identity, room, authority);
            session.connection.send(new Push('ROOM_STATE', roomState).frame);
          },
          disconnect: (lastWord) => session.connection.close(lastWord.frame),
        });
        session.waiting = { room, requestId };
        return new Reply('ROOM_GATE_WAIT', room.door.waitInfo);
      }
      const roomState = enter(state, session, identity, room, authority);
      if (session.member) room.door.sendRequestsTo(session.member);
      return new Reply('ROOM_STATE', roomState);
    },
  ),

  // Clients may send this request twice, or while they wait at a door.
  ROOM_LEAVE: forSession({ roomNo: optional(text(20)) }, ({ session }, { roomNo }) => {
    const room = session.member?.room ?? session.waiting?.room;
    if (room && (roomNo ?? room.number) === room.number) leaveRoomOrDoor(session);
    return {};
  }),
};
