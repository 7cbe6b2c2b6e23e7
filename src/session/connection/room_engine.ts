import { pullPrivateMessages } from '../chat/private_messages';
import { useRoomVoice } from '../mic/room_voice';
import { pauseOwnVoice, resumeOwnVoice, SessionVoice } from '../mic/voice';
import { refreshPresence } from '../presence';
import { lifecycle } from './lifecycle';
import { resendOwnState, setAppVisibility } from './own_state';
import type { RoomEngine } from './room_stay';

useRoomVoice((session) => new SessionVoice(session));

/**
 * What the stay in a room is made with: the live session and those of its families that it asks. One
 * object with the session, since a copy would not learn of its changes.
 */
export const roomEngine: RoomEngine = Object.assign(lifecycle, {
  pauseOwnVoice,
  resumeOwnVoice,
  setAppVisibility,
  resendOwnState,
  refreshPresence,
  pullPrivateMessages,
});
