/*
 * Applies the changes that members make to their own mutes, camera and status text, and sends the
 * user's own status text to the server. An event updates the member's row and then the shown list.
 * For the user's own mutes, it also goes through the mute code.
 */
import { model } from '../model/model';
import { integerOf, textOf, truthOf } from '../text/lenient';
import { followSelfMute, muteOperations } from './mic_mutes';
import { updateUsers } from './repaint';
import { isDone } from './requests';
import type { MessageHandlers } from './room_session';
import { localMicNameId } from './self';

/** What members change about themselves: their mutes, camera and status text. */
export const selfStateHandlers: MessageHandlers = {
  ROOM_SELF_STATE_EVENT(data) {
    const nameId = integerOf(data.nameId);
    const row = model.room.members.find(nameId);
    // An event about somebody who is not in the member list changes nothing and repaints nothing.
    if (!row) return;
    const isOn = truthOf(data.value);
    const flag = isOn ? '1' : '0';
    const isOwn = nameId === localMicNameId();
    switch (textOf(data.action)) {
      case 'mic_self_mute':
        // The own row is not written here; the mute is handed to followSelfMute instead.
        if (isOwn) followSelfMute(isOn);
        else row.micSelfMuted = flag;
        break;
      case 'output_mute':
      case 'output_unmute':
        row.outputMuted = flag;
        if (isOwn) void muteOperations.setVoiceOutputMuted(isOn);
        break;
      case 'camera_on':
      case 'camera_off':
        row.UScam = flag;
        break;
      case 'state':
        row.UStx_state = textOf(data.value);
        break;
    }
    updateUsers();
  },
};

export const selfStateOperations = {
  /** Changes the status text beside the user's own name. */
  async changeSelfState(value: string, roomNo: string): Promise<boolean> {
    // A status of blanks only is refused without a request.
    const status = value.trim();
    if (status === '') return false;
    return isDone((transport) => transport.selfState({ roomNo, action: 'state', value: status }));
  },
};
