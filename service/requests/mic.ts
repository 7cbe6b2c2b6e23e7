/*
 * Handles requests for the mic and for the voice connection. The room's mic decides who speaks and
 * who waits; the handlers only apply the rate limit to those who want to speak and translate the
 * result for the client. Giving the mic back is not limited.
 */
import { integer, oneOf } from '../protocol/fields';
import { SEATS } from '../rooms/mic';
import { forMember, type Operations } from './caller';

const ON_MIC = { status: 'ON_MIC' };

export const mic: Operations = {
  MIC_REQUEST: forMember({}, ({ state, room, member }) => {
    state.rateLimits.require(member, 'mic');
    // The result is true if the member has the mic at once, and false if they have to wait.
    return room.mic.request(member) ? ON_MIC : { status: 'QUEUED' };
  }),

  MIC_SEAT_CLAIM: forMember({ slot: integer(1, SEATS) }, ({ state, room, member }, { slot }) => {
    state.rateLimits.require(member, 'mic');
    // Clients count seats from 1, the room from 0: slot 1 is the seat with index 0.
    room.mic.claim(member, slot - 1);
    return ON_MIC;
  }),

  MIC_LEAVE: forMember({}, ({ room, member }) => ({ changed: room.mic.leave(member) })),

  MIC_SEAT_LEAVE: forMember({}, ({ room, member }) => ({ changed: room.mic.leave(member) })),

  MEDIA_BIND: forMember(
    { kind: oneOf('voice'), udpPort: integer(1, 65_535) },
    ({ state, session, room }) => {
      // A session without a voice connection has nothing to mark, but still gets the count.
      if (session.voice) session.voice.bound = true;
      return { voiceEndpoints: state.voice.countEndpoints(room) };
    },
  ),
};
