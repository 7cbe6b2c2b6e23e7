import type { TranslationKey } from '../../i18n/translations';
import { model } from '../../model/model';
import { booleanOf, integerOf, textOf } from '../../text/lenient_json';
import { isChosenStatus, type MemberUpdate } from '../member_reader';
import { applyServerMicMute, applyServerSoundMute } from '../mic/mic_mutes';
import { roomVoice } from '../mic/room_voice';
import { confirmOwnState, sendOwnState } from '../own_state';
import type { MessageHandlers } from '../room_session';

/** Handles changes that members make to their own state: muting, camera and status. */
export const ownStatusHandlers: MessageHandlers = {
  ROOM_SELF_STATE_EVENT(data) {
    const nameId = integerOf(data.nameId);
    const { members } = model.room;
    const member = members.find(nameId);
    if (!member) return;
    const isOn = booleanOf(data.value);
    const isOwn = nameId === model.ownNameId;
    const action = textOf(data.action);
    if (isOwn) confirmOwnState(action, data.value);
    switch (action) {
      case 'mic_self_mute':
        if (isOwn) applyServerMicMute(isOn);
        else members.change(member, { micSelfMuted: isOn });
        roomVoice().updateParticipants();
        break;
      case 'output_mute':
      case 'output_unmute':
        if (isOwn) applyServerSoundMute(isOn);
        else members.change(member, { outputMuted: isOn });
        roomVoice().updateParticipants();
        break;
      case 'camera_on':
      case 'camera_off':
        if (!isOwn) members.change(member, { isCameraOn: isOn && action === 'camera_on' });
        break;
      case 'state':
        members.change(member, statusUpdate(textOf(data.value)));
        break;
    }
  },
};

/** The statuses that everybody can choose, in the order of their codes. */
export const STATUSES: readonly TranslationKey[] = [
  'state_available',
  'state_outside',
  'busy',
  'state_phone',
  'state_food',
  'state_sleep',
  'state_car',
];

/** Sets one of the statuses that everybody can choose. It becomes visible when the server announces it. */
export function chooseStatus(status: number): void {
  model.room.chosenStatus = status;
  void sendOwnState('state');
}

function statusUpdate(status: string): MemberUpdate {
  return isChosenStatus(status) ? { statusIcon: Number(status) } : { statusText: status };
}
