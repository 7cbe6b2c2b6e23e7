/*
 * Answers requests about game tables and about invitations to them. Each handler gets fields that
 * are already checked, looks the table up by room and id, and leaves the rules of the game to
 * `state.games`. Handlers that return a `Reply` name the operation of the answer themselves, while
 * the others return only data. An invitation is created by somebody at the table and then sent, in
 * a second request, to one guest in the same room.
 */
import { gameKinds } from '../games/kinds';
import { nameId, oneOf, optional, record, text } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import { forMember, type Operations, Reply } from './caller';

const gameId = text(40);

export const games: Operations = {
  GAME_CATALOG: forMember({}, () => ({
    games: gameKinds.map(({ kind, titleAr, titleEn, seating }) => {
      // The limits come from a call with an empty object, which is also what GAME_CREATE passes on
      // when a request has no `config`.
      const { min, max } = seating({});
      return { kind, titleAr, titleEn, minPlayers: min, maxPlayers: max };
    }),
  })),

  GAME_HUB: forMember({}, ({ state, room, member }) => ({
    games: state.games.inRoom(room).map((table) => table.describeFor(member.nameId)),
  })),

  GAME_GET: forMember(
    { gameId },
    ({ state, room }, { gameId }) => new Reply('GAME_STATE', state.games.find(room, gameId)),
  ),

  GAME_CREATE: forMember(
    { kind: text(20), config: optional(record(1000)) },
    ({ state, room, member }, { kind, config = {} }) => {
      // This comes first, so that a member over the limit is refused before a table exists.
      state.rateLimits.require(member, 'table');
      return new Reply('GAME_CREATE_OK', state.games.create(room, member, kind, config));
    },
  ),

  GAME_JOIN: forMember(
    { gameId, role: optional(oneOf('spectator', 'player')) },
    ({ state, room, member }, { gameId, role }) => {
      state.rateLimits.require(member, 'seat');
      const table = state.games.find(room, gameId);
      // A request without a role counts as one from a player: only an explicit 'spectator'
      // watches.
      if (role === 'spectator') state.games.watch(table, member);
      else state.games.join(table, member);
      return new Reply('GAME_JOIN_OK', table);
    },
  ),

  // Clients also send this for tables that they only watched.
  GAME_LEAVE: forMember({ gameId }, ({ state, room, member }, { gameId }) => {
    state.games.leave(state.games.find(room, gameId), member.nameId);
    return {};
  }),

  GAME_ACTION: forMember(
    { gameId, action: record(1000) },
    ({ state, room, member }, { gameId, action }) => {
      state.games.act(state.games.find(room, gameId), member.nameId, action);
      return {};
    },
  ),

  INVITE_CREATE: forMember(
    { kind: oneOf('game'), gameId, note: optional(text(200)) },
    ({ state, room, member }, { gameId, note = '' }) => {
      const table = state.games.find(room, gameId);
      // Members without a role at the table can't invite others to it.
      if (!table.roleOf(member.nameId)) throw new Refusal('NOT_AT_TABLE');
      const { inviteId } = state.invitations.create(member.nameId, table.id, note);
      return { inviteId };
    },
  ),

  INVITE_SEND: forMember(
    { inviteId: text(60), toNameId: nameId },
    ({ state, room, member }, { inviteId, toNameId }) => {
      // `from` is taken out here because the event below carries a fuller `from`, with the
      // nickname.
      const { from, ...invite } = state.invitations.find(inviteId);
      if (from !== member.nameId) throw new Refusal('INVITATION_NOT_FOUND');
      const guest = room.find(toNameId);
      // The limit comes after the lookups, so an invitation that can't be delivered isn't counted.
      state.rateLimits.require(member, 'invitation');
      const { nameId, nickname } = member;
      const event = { type: 'received', invite, from: { nameId, nickname } };
      room.push('INVITE_EVENT', event, (other) => other === guest);
      return {};
    },
  ),

  INVITE_ACCEPT: forMember({ inviteId: text(60) }, ({ state }, { inviteId }) => {
    state.invitations.find(inviteId);
    return {};
  }),
};
