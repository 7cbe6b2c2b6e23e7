import { nameId, oneOf, text } from '../protocol/fields';
import { forMember, type Operations } from './caller';
import { requireMayWrite } from './private_chat';

const callFields = { callId: text(100) };

export const calls: Operations = {
  CALL_INVITE: forMember(
    { toNameId: nameId, media: oneOf('audio', 'video') },
    (caller, { toNameId, media }) => {
      const { state, room, member } = caller;
      const callee = room.find(toNameId);
      requireMayWrite(caller, toNameId);
      state.rateLimits.require(member, 'call');
      return { callId: state.calls.invite(member, callee, media) };
    },
  ),

  CALL_ACCEPT: forMember(callFields, ({ state, member }, { callId }) => {
    state.calls.accept(member, callId);
    return {};
  }),

  CALL_REJECT: forMember(callFields, ({ state, member }, { callId }) => {
    state.calls.end(state.calls.findFor(member, callId), 'rejected');
    return {};
  }),

  CALL_CANCEL: forMember(callFields, ({ state, member }, { callId }) => {
    state.calls.end(state.calls.findFor(member, callId), 'cancelled');
    return {};
  }),

  CALL_END: forMember(callFields, ({ state, member }, { callId }) => {
    state.calls.end(state.calls.findFor(member, callId), 'ended');
    return {};
  }),
};
