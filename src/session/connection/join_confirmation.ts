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

/** The room comes onto the screen first. */
const ICE_SERVERS_DELAY_MS = 3000;

/** A room tells only those inside how it is: that answers an entry, by the room. */
export const entries = new EventConfirmations();

/**
 * The server says that the user is in the room, be it as the answer to the entry or because the door
 * opened. The first time in a session, both catch up on what the room's state doesn't hold.
 */
export function confirmJoin(session: RoomSession, roomNumber: string): void {
  if (roomNumber === '' || session.joinedRoomNumber === roomNumber) return;
  session.joinedRoomNumber = roomNumber;
  // Whatever was feared for the connection, it has shown that it is there.
  session.isCutOff = false;
  // Who comes back only to say goodbye takes nothing from the server that the room would keep.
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
  // The first link to another phone then doesn't wait to hear who helps to find it.
  session.scope.after(ICE_SERVERS_DELAY_MS, async () => {
    const { iceServers } = await import('../../media/ice_servers');
    await iceServers();
  });
}
