/*
 * Lets members see who is present and report others, and lets moderators warn a member or look one
 * up. The moderator requests check the rank of the caller before they search for the target, so
 * others can't use them to find out who is in the room.
 */
import { nameId, optional, text } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import { ADMIN_RANK, mayBypassWarningBlock } from '../rooms/rights';
import { forMember, type Operations, Reply } from './caller';

/** Requests about other members. */
export const members: Operations = {
  PRESENCE_GET: forMember({}, ({ room }) => new Reply('PRESENCE_STATE', room.presence())),

  USER_WARNING: forMember(
    { targetNameId: nameId, message: text(500) },
    ({ room, member }, { targetNameId, message }) => {
      if (member.rank < ADMIN_RANK) throw new Refusal('MODERATOR_REQUIRED');
      if (room.settings.warningsBlocked && !mayBypassWarningBlock(member.authority)) {
        throw new Refusal('WARNINGS_DISABLED');
      }
      const target = room.find(targetNameId);
      // Spaces at the ends don't count: ' a ' has one character left and is refused. The message
      // is still sent as it was written.
      if (message.trim().length < 2) throw new Refusal('MESSAGE_EMPTY');
      const warning = { targetNameId, actorNickname: member.nickname, message };
      room.push('USER_WARNING_EVENT', warning, (other) => other === target);
      return {};
    },
  ),

  USER_REPORT: forMember(
    {
      targetNameId: nameId,
      category: text(40),
      detail: optional(text(2000)),
      targetNickname: optional(text(60)),
    },
    ({ state, member }) => {
      // Reports are accepted, but not saved: nobody would read them in the example service.
      state.rateLimits.require(member, 'report');
      return {};
    },
  ),

  USER_INFO: forMember({ targetNameId: nameId }, ({ room, member }, { targetNameId }) => {
    const { rank } = member;
    if (rank < ADMIN_RANK) throw new Refusal('MODERATOR_REQUIRED');
    const target = room.find(targetNameId);
    const { address } = target.origin;
    // IPv6 addresses are hidden completely, since no part of them is as harmless to show.
    const octets = /^(\d+)\.\d+\.\d+\.(\d+)$/.exec(address);
    const masked = octets ? `${octets[1]}.xxx.xxx.${octets[2]}` : '';
    // The address depends on both ranks. A target of rank 10 or higher has none in the reply,
    // whoever asks. Otherwise moderators from rank 9 see it in full and those below see the masked
    // form.
    return new Reply('USER_INFO_OK', {
      user: {
        nameId: target.nameId,
        nickname: target.nickname,
        rank: target.rank,
        icon: target.avatarIcon,
        colorTp: target.nameColorType,
        deviceLabel: target.deviceType ?? '-',
        ipMasked: target.rank >= 10 ? '' : rank >= 9 ? address : masked,
      },
    });
  }),
};
