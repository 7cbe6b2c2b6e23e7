/*
 * Lets members of at least ADMIN_RANK accept or reject a request at the door of their own room.
 * The rank is checked before the door receives the decision.
 */
import { oneOf, text } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import { ADMIN_RANK } from '../rooms/rights';
import { forMember, type Operations } from './caller';

export const door: Operations = {
  ROOM_GATE_DECIDE: forMember(
    { requestId: text(100), action: oneOf('accept', 'reject') },
    ({ room, member }, { requestId, action }) => {
      if (member.rank < ADMIN_RANK) throw new Refusal('MODERATOR_REQUIRED');
      room.door.decide(requestId, action === 'accept');
      return {};
    },
  ),
};
