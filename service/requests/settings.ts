/*
 * Reads and changes a room's settings and its two passwords. The handlers that change something
 * check the member's rights before they touch the room, and an error thrown on the way leaves the
 * later steps undone. A settings change is also logged and answered with the room's description; a
 * password change goes through the throttle twice before it is stored.
 */
import { oneOf, optional, record, text } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import { GENERAL_MASTER_RANK, isMaster, MEMBER_RANK, mayChangeSettings } from '../rooms/rights';
import { SETTINGS_SECTIONS } from '../rooms/settings';
import { STAFF_ACTIONS } from '../rooms/staff_log';
import { forMember, type Operations, Reply } from './caller';

const SHORTEST_PASSWORD = 4;

export const settings: Operations = {
  ROOM_SETTINGS_GET: forMember(
    {},
    ({ room, member }) => new Reply('ROOM_SETTINGS_STATE', room.stateFor(member)),
  ),

  ROOM_SETTINGS_UPDATE: forMember(
    { kind: oneOf(...SETTINGS_SECTIONS), patch: record(20_000) },
    ({ room, member }, { kind, patch }) => {
      const { authority } = member;
      const isBlockedByOwner = isMaster(authority) && !room.settings.canMastersChangeSettings;
      // canMastersChangeSettings only takes the right away from masters; it gives nothing to those
      // whom mayChangeSettings refuses.
      if (isBlockedByOwner || !mayChangeSettings(authority)) {
        throw new Refusal('FORBIDDEN', 'Only masters and owners change the settings');
      }
      room.changeSettings(kind, patch);
      room.logStaffAction('reports', member, STAFF_ACTIONS[kind]);
      return { room: room.describeSettings() };
    },
  ),

  // Requires the current password. Guests may change neither password, and only general masters and higher
  // ranks may change the master password.
  ROOM_PASSWORD_CHANGE: forMember(
    {
      kind: oneOf('admin', 'master'),
      oldPassword: text(200),
      newPassword: text(200),
      code: optional(text(200)),
    },
    ({ state, room, member }, { kind, oldPassword, newPassword, code = '' }) => {
      const minRank = kind === 'master' ? GENERAL_MASTER_RANK : MEMBER_RANK;
      if (member.rank < minRank) throw new Refusal('FORBIDDEN');
      if (newPassword.length < SHORTEST_PASSWORD) throw new Refusal('BAD_REQUEST');
      // Both kinds use the same key, so guesses at either password count together for one room and
      // origin.
      const isRight = state.passwordThrottle.check(
        `room ${room.number}`,
        member.origin,
        `${oldPassword} ${code}`,
        () => room.passwords.mayChange(kind, oldPassword, code),
      );
      // For the master password this also covers a wrong code, since mayChange looks at both.
      if (!isRight)
        throw new Refusal(kind === 'master' ? 'PASSWORD_WRONG' : 'CURRENT_PASSWORD_WRONG');
      // The error for a password that is already in use reveals that it is valid, so this counts as a guess.
      const isTaken = () => room.passwords.rankFor(newPassword) > 0;
      // This has to run before set, or rankFor would find the new password itself.
      state.passwordThrottle.check(
        `new for room ${room.number}`,
        member.origin,
        newPassword,
        isTaken,
      );
      room.passwords.set(kind, newPassword);
      return {};
    },
  ),
};
