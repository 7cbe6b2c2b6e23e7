import { readPeerSignal } from '../../remote/peer_signal';
import { receiveCameraSignal } from '../cameras/camera_messages';
import { roomVoice } from '../mic/room_voice';
import { isForCurrentRoom } from '../room_filter';
import type { MessageHandlers } from '../room_session';
import { receiveCallSignal } from './calls';

/** Passes the signals from other members' devices on to the code for calls, cameras or the room's mic. */
export const signalHandlers: MessageHandlers = {
  WEBRTC_SIGNAL_EVENT(data) {
    const signal = readPeerSignal(data);
    if (signal.scope === 'call') receiveCallSignal(signal);
    else if (!isForCurrentRoom(data)) return;
    else if (signal.scope === 'room_camera') receiveCameraSignal(signal);
    else roomVoice().receive(signal);
  },
};
