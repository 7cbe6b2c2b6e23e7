/*
 * Sends private messages, hands out waiting ones and records which were acknowledged or read. The
 * handlers act for the calling member, and the messages are kept in state.privateMessages. DM_SEND
 * goes from the repeated id to the rate limit, the receiver, the permission and the content, and
 * sends only if none of these checks throws.
 */
import { integer, listOf, nameId, oneOf, optional, text } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import { MEMBER_RANK } from '../rooms/rights';
import { allows } from '../rooms/settings';
import { forMember, type MemberCaller, type Operations, Reply } from './caller';
import { messageFields, requireSendable } from './message';

const ids = listOf(nameId, 1000);

/**
 * Throws if the room or the receiver doesn't accept private messages or calls from this member. If only some
 * ranks may start private conversations, all others may still reply.
 */
export function requireMayWrite({ state, room, member }: MemberCaller, receiver: number): void {
  if (member.restrictions.mutedUntil) throw new Refusal('MUTED');
  const { privatePolicy } = room.settings;
  // hasWritten asks about the opposite direction: if 7 has written to 9, 9 may answer 7 whatever
  // the rank of 9, unless the policy is 'nobody'.
  const mayWrite =
    allows(privatePolicy, member.rank) ||
    (privatePolicy !== 'nobody' && state.privateMessages.hasWritten(receiver, member.nameId));
  if (!mayWrite) throw new Refusal('PRIVATE_NOT_ALLOWED');
  // A receiver without a stored policy matches neither case and refuses nobody. Unlike the room's
  // policy, this one makes no exception for replies.
  const receiverPolicy = state.privateMessages.policies.get(receiver);
  if (receiverPolicy === 'none' || (receiverPolicy === 'members' && member.rank < MEMBER_RANK)) {
    throw new Refusal('PRIVATE_REFUSED');
  }
}

export const privateChat: Operations = {
  DM_SEND: forMember(
    { ...messageFields, toNameId: nameId, clientMsgId: optional(text(100)) },
    (caller, { toNameId, ...message }) => {
      const { state, member } = caller;
      // A retry with the same clientMsgId gets the first id back before the rate limit is touched,
      // and nothing is sent twice.
      const knownId = state.privateMessages.findRepeatedId(member, message.clientMsgId ?? '');
      if (knownId) return { id: knownId };
      const hasConversation = state.privateMessages.hasConversation(member.nameId, toNameId);
      state.rateLimits.require(member, hasConversation ? 'privateMessage' : 'firstPrivateMessage');
      const to = state.correspondent(toNameId);
      if (!to) throw new Refusal('USER_NOT_FOUND');
      requireMayWrite(caller, toNameId);
      requireSendable(member, message);
      return { id: state.privateMessages.send(member, to, message) };
    },
  ),

  DM_PULL: forMember(
    { limit: optional(integer(1, 1000)) },
    ({ state, member }, { limit = 50 }) =>
      new Reply('DM_PULL_OK', {
        messages: state.privateMessages.waitingFor(member.nameId, limit),
      }),
  ),

  DM_ACK: forMember({ ids }, ({ state, member }, request) => {
    state.privateMessages.acknowledge(member.nameId, request.ids);
    return {};
  }),

  DM_CONTROL: forMember(
    { action: oneOf('read', 'open', 'close'), ids: optional(ids) },
    ({ state, member }, request) => {
      // 'open' and 'close' are accepted but change nothing.
      if (request.action === 'read') {
        state.privateMessages.markRead(member.nameId, request.ids ?? []);
      }
      return {};
    },
  ),
};
