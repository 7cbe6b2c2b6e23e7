import { INSIDE } from '../../model/join_state';
import { model } from '../../model/model';
import { syncCallAfterReconnect } from '../calls/call_lifecycle';
import { syncCameraAfterReconnect } from '../cameras/own_camera';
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

/** Pending joins, by room number. The room's state also confirms a join, since only members receive it. */
export const joinConfirmations = new EventConfirmations();

/**
 * Called whenever the server reports that the user is in the room, for example in reply to a join or after
 * the door was opened. If this is new, syncs what the room's state doesn't contain, such as the user's
 * camera and call, and restores their turn at the mic.
 */
export function confirmJoin(session: RoomSession, roomNumber: string): void {
  if (roomNumber === '' || session.joinedRoomNumber === roomNumber) return;
  session.joinedRoomNumber = roomNumber;
  // The server's report proves that the connection works.
  session.isPossiblyLost = false;
  // The user has reconnected only to leave. Anything fetched now, such as private messages, would be lost.
  if (model.room.joinState.kind === 'leaving') return;
  changeJoinState({ type: 'confirmed', joinState: INSIDE });
  void roomVoice().bind(roomNumber);
  schedulePresenceRefresh(roomNumber);
  void refreshRoomSettings();
  resendOwnState();
  resumeWatching();
  void syncCameraAfterReconnect();
  syncCallAfterReconnect(session);
  void resumeTurn(session);
  void pullPrivateMessages();
  sendWaitingMessages();
  // The ICE servers are requested in advance, so that the first peer connection doesn't have to wait for them.
  session.scope.after(ICE_SERVERS_DELAY_MS, async () => {
    const { iceServers } = await import('../../media/ice_servers');
    await iceServers();
  });
}
