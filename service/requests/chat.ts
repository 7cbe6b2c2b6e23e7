/*
 * Handles the chat requests of a member who is in a room: sending a line, announcing and removing
 * messages, and showing that somebody is typing. Each handler charges its own kind of rate limit,
 * passes the work to the room or to the shared state, and replies with an empty object.
 */
import { flag, nameId, oneOf, optional, text } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import { OWNER_RANK } from '../rooms/rights';
import { forMember, type Operations } from './caller';
import { messageFields, requireSendable } from './message';

export const chat: Operations = {
  CHAT_SEND: forMember(messageFields, ({ state, room, member }, message) => {
    // An active mute comes first, so a muted member gets this reason even if the room is also
    // write-locked.
    if (member.restrictions.mutedUntil) throw new Refusal('MUTED');
    if (room.writeLocked && member.rank < OWNER_RANK) {
      throw new Refusal('ROOM_WRITE_LOCKED_BY_OWNER');
    }
    requireSendable(member, message);
    // Charged after the checks, so a message that was refused above uses up no allowance.
    state.rateLimits.require(member, 'line');
    room.chat.say(member, message);
    return {};
  }),

  CHAT_CONTROL: forMember(
    {
      action: oneOf('announce_public', 'delete_public', 'delete_private', 'clear_public'),
      messageId: optional(text(2000)),
      dmId: optional(nameId),
      text: optional(text(2000)),
      popup: optional(flag),
      adminsOnly: optional(flag),
    },
    ({ state, room, member }, request) => {
      state.rateLimits.require(member, 'control');
      switch (request.action) {
        case 'announce_public': {
          const { text = '', popup = false, adminsOnly = false } = request;
          room.chat.announce(member, text, popup, adminsOnly);
          break;
        }
        case 'clear_public':
          room.chat.clear(member);
          room.logStaffAction('reports', member, 'clear text');
          break;
        case 'delete_public':
          room.chat.delete(member, request.messageId ?? '');
          break;
        case 'delete_private':
          state.privateMessages.delete(member, request.dmId ?? 0);
          break;
      }
      return {};
    },
  ),

  TYPING: forMember(
    { scope: oneOf('room', 'dm'), toNameId: optional(nameId) },
    ({ state, room, member }, { scope, toNameId }) => {
      state.rateLimits.require(member, 'typing');
      const typing = { fromNameId: member.nameId, scope };
      // Comparing the member objects leaves the sender out of the push. A direct message without
      // toNameId goes to id 0.
      if (scope === 'room') room.push('TYPING', typing, (other) => other !== member);
      else state.pushTo(toNameId ?? 0, 'TYPING', { ...typing, toNameId });
      return {};
    },
  ),
};
