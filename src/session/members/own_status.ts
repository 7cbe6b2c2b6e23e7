import type { Member } from '../../model/members';
import { model } from '../../model/model';
import { integerOf, textOf, truthOf } from '../../text/lenient';
import { followOwnMicMute } from '../mic/mic_mutes';
import { roomVoice } from '../mic/room_voice';
import { repaintMembers } from '../repaint';
import { hearOwnState, tellOwnState } from '../requests';
import type { MessageHandlers } from '../room_session';

/** What members change about themselves: their mutes, camera and status text. */
export const ownStatusHandlers: MessageHandlers = {
  ROOM_SELF_STATE_EVENT(data) {
    const nameId = integerOf(data.nameId);
    const member = model.room.members.find(nameId);
    if (!member) return;
    const isOn = truthOf(data.value);
    const isOwn = nameId === model.ownNameId;
    const action = textOf(data.action);
    if (isOwn) hearOwnState(action, data.value);
    switch (action) {
      case 'mic_self_mute':
        if (isOwn) followOwnMicMute(isOn);
        else member.micSelfMuted = isOn;
        roomVoice().followRoom();
        break;
      case 'output_mute':
      case 'output_unmute':
        member.outputMuted = isOn;
        if (isOwn) roomVoice().setOutputMuted(isOn);
        else roomVoice().followRoom();
        break;
      case 'camera_on':
      case 'camera_off':
        member.isCameraOn = isOn;
        if (isOwn) model.room.isOwnCameraOn = isOn;
        break;
      case 'state':
        followStatus(member, textOf(data.value));
        break;
    }
    repaintMembers();
  },
};

/** Shows the others one of the statuses that everybody can choose, once the server tells them. */
export function chooseStatus(status: number): void {
  model.room.chosenStatus = status;
  void tellOwnState('state', String(status));
}

/** One of the statuses that everybody can choose travels as its number, any other as a text. */
function followStatus(member: Member, status: string): void {
  if (/^[0-7]$/.test(status)) member.statusIcon = Number(status);
  else member.statusText = status;
}
