/*
 * Applies what members change about themselves and tells the room about it. One request carries an
 * action and a value; the value is checked loosely first and then read as the action needs.
 * Actions whose case ends in a return are not announced to the room.
 */
import { oneOf } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import type { Member } from '../rooms/member';
import { forMember, type Operations } from './caller';

const MAX_STATUS_LENGTH = 200;

const flagOrText = (value: unknown) => {
  if (typeof value === 'boolean') return value;
  if (typeof value === 'string' && value.length <= MAX_STATUS_LENGTH) return value;
  throw new Refusal('BAD_REQUEST', 'value: expected a boolean or a short text');
};

/**
 * A single digit from 0 to 7 sets the code and leaves the text alone: "5" is a code, "8" and "12"
 * are texts.
 */
function setStatus(member: Member, status: string): void {
  if (/^[0-7]$/.test(status)) member.statusCode = Number(status);
  else member.statusText = status;
}

export const ownState: Operations = {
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
    ({ state, room, member }, { action, value }) => {
      state.rateLimits.require(member, 'ownState');
      switch (action) {
        case 'app_visibility':
          return {};
        case 'private_policy':
          // flagOrText lets any short text through, so the policy is checked again here.
          // requireMayWrite reads it by the receiver's nameId.
          state.privateMessages.policies.set(
            member.nameId,
            oneOf('all', 'members', 'none')(value, 'value'),
          );
          return {};
        case 'output_mute':
        case 'output_unmute':
          member.outputMuted = value === true;
          break;
        case 'mic_self_mute':
          // Only a real true mutes; the text "true" doesn't.
          member.micSelfMuted = value === true;
          break;
        case 'camera_on':
          room.cameras.switchOn(member);
          break;
        case 'camera_off':
          room.cameras.switchOff(member);
          break;
        case 'state':
          setStatus(member, String(value).trim());
          break;
        default:
          // Fails to compile if an action is added above without a case.
          action satisfies never;
      }
      // Clients expect the camera's state as the value, whatever value the request contained.
      const reportedValue = action.startsWith('camera_') ? action === 'camera_on' : value;
      room.ownStateChanged(member, action, reportedValue);
      return {};
    },
  ),
};
