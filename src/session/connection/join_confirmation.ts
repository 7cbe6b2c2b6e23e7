import { INSIDE } from '../../model/join_state';
import { model } from '../../model/model';
import { resumeCall } from '../calls/call_lifecycle';
import { resumeCamera } from '../cameras/own_camera';
import { resumeWatching } from '../cameras/own_watches';
import { sendWaitingMessages } from '../chat/outbox';
import { pullPrivateMessages } from '../chat/private_messages';
import { EventConfirmations } from '../event_confirmations';
import { changeJoinState } from '../join_state_changes';
import { resumeTurn } from '../mic/resumed_turn';
import { roomVoice } from '../mic/room_voice';
import { resendOwnState } from '../own_state';
import { schedulePresenceRefresh } from '../presence';
import { refreshRoomSettings } from '../room/room_settings';
import type { RoomSession } from '../room_session';

/** Lets the room load before the ICE servers are requested. */
const ICE_SERVERS_DELAY_MS = 3000;

/**
 * Joins that wait for a reply, by room number. Only members receive the state of a room: if it arrives,
 * it confirms the join just as well.
 */
export const joinConfirmations = new EventConfirmations();

/**
 * Called when the server reports that the user is in the room, in reply to a join or because the door
 * was opened. The first time in a session, client and server then exchange what the room's state
 * doesn't contain.
 */
export function confirmJoin(session: RoomSession, roomNumber: string): void {
  if (roomNumber === '' || session.joinedRoomNumber === roomNumber) return;
  session.joinedRoomNumber = roomNumber;
  // This report proves that the connection works.
  session.isPossiblyLost = false;
  // If the user has reconnected only to leave, nothing is fetched from the server that would be lost
  // with the room.
  if (model.room.joinState.kind === 'leaving') return;
  changeJoinState({ type: 'confirmed', joinState: INSIDE });
  void roomVoice().bind(roomNumber);
  schedulePresenceRefresh(roomNumber);
  void refreshRoomSettings();
  resendOwnState();
  resumeWatching();
  void resumeCamera();
  resumeCall(session);
  void resumeTurn(session);
  void pullPrivateMessages();
  sendWaitingMessages();
  // Loaded in advance, so that the first peer connection doesn't have to wait for the ICE servers.
  session.scope.after(ICE_SERVERS_DELAY_MS, async () => {
    const { iceServers } = await import('../../media/ice_servers');
    await iceServers();
  });
}
