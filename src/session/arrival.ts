import { model } from '../model/model';
import { syncPersonalRealtimeState } from './personal_state';
import { schedulePresenceRefresh } from './presence';
import { pullPrivateMessages } from './private_messages';
import type { RoomSession } from './room_session';
import { roomSettingsOperations } from './room_settings';
import { roomVoice } from './room_voice';

/**
 * The server says that the user is in the room, be it as the answer to the entry or because the door
 * opened. The first time in a session, both catch up on what the room's state doesn't hold.
 */
export function confirmJoin(session: RoomSession, roomNo: string): void {
  if (roomNo === '' || session.joinedRoomNo === roomNo) return;
  session.joinedRoomNo = roomNo;
  model.room.entry = 'joined';
  void roomVoice().bind(roomNo);
  schedulePresenceRefresh(roomNo);
  void roomSettingsOperations.refreshRoomSettingsFromServer(roomNo);
  void syncPersonalRealtimeState();
  void pullPrivateMessages(50);
}
