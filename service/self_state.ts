/*
 * Lets members change their own state in a room, such as camera, mute flags and status. The fields
 * of the request are checked first, then the switch updates the member, and room.selfStateChanged
 * passes the change on. Two actions return before that step: one only stores the private policy,
 * the other changes nothing.
 */
import { forMember, type Operations, oneOf, Refusal } from './requests';
import { ADMIN_RANK, MEMBER_RANK } from './rights';
import type { Member, Room } from './room';

const MAX_STATUS_LENGTH = 200;

/**
 * Policy 3 or the member's own restriction refuses whatever the rank, while 2 and 1 demand a
 * minimum rank. With another setting, or none, only the restriction counts. It throws before
 * cameraOn is set, so a refusal changes nothing.
 */
function requireMayShowCamera(room: Room, { authority, restrictions }: Member): void {
  const policy = room.settings.cam_set1;
  if (policy === '3' || restrictions.cameraOff) throw new Refusal('CAMERA_DISABLED');
  if (policy === '2' && authority.rank < ADMIN_RANK) throw new Refusal('CAMERA_MODS_ONLY');
  if (policy === '1' && authority.rank < MEMBER_RANK) throw new Refusal('CAMERA_MEMBERS_ONLY');
}

const flagOrText = (value: unknown) => {
  if (typeof value === 'boolean') return value;
  if (typeof value === 'string' && value.length <= MAX_STATUS_LENGTH) return value;
  throw new Refusal('BAD_REQUEST', 'value: expected a truth value or a short text');
};

export const selfState: Operations = {
  ROOM_SELF_STATE: forMember(
    {
      action: oneOf(
        'app_visibility',
        'private_policy',
        'output_mute',
        'output_unmute',
        'mic_self_mute',
        'camera_on',
        'camera_off',
        'state',
      ),
      value: flagOrText,
    },
    ({ room, member }, { action, value }) => {
      switch (action) {
        case 'app_visibility':
          return {};
        case 'private_policy':
          member.privatePolicy = oneOf('all', 'members', 'none')(value, 'value');
          return {};
        case 'output_mute':
        case 'output_unmute':
          // The value decides, not the name of the action. Text such as "true" counts as false.
          member.outputMuted = value === true;
          break;
        case 'mic_self_mute':
          member.micSelfMuted = value === true;
          break;
        case 'camera_on':
          requireMayShowCamera(room, member);
          member.cameraOn = true;
          break;
        case 'camera_off':
          member.cameraOn = false;
          break;
        case 'state':
          member.status = String(value).trim();
          break;
      }
      // The clients take the camera's state from the value, whatever the action was sent with.
      const told = action.startsWith('camera_') ? action === 'camera_on' : value;
      room.selfStateChanged(member, action, told);
      return {};
    },
  ),
};
