/*
 * Applies the server events that describe a whole room. A full state confirms the join, then
 * updates the user's authority, the settings, the members and the mic; a sync event is routed by
 * its kind to that path or to the presence one.
 */
import { isJsonObject, type JsonObject, textOf } from '../../text/lenient_json';
import { applyPresence, applyPresenceList, isRepeatedState } from '../members/presence_lists';
import { applyMicReport, sortByMicPlace } from '../mic/mic_state';
import { appendWelcome } from '../non_message_lines';
import { applyOwnAuthorityFrom, includesOwnMember } from '../own_member';
import { schedulePresenceRefresh } from '../presence';
import { applyRoomSettings } from '../room/room_settings';
import { roomNumberOf } from '../room_filter';
import type { MessageHandlers, RoomSession } from '../room_session';
import { confirmJoin, joinConfirmations } from './join_confirmation';

const DUPLICATE_WINDOW_MS = 4500;

/** Applies the state of the whole room, which the server sends in reply to a join and also at other times. */
function applyRoomState(data: JsonObject, session: RoomSession): void {
  // Comes before the duplicate check, so that a repeated state still confirms the join.
  confirmJoin(session, roomNumberOf(data));
  if (isRepeatedState(data, 'stateHash', DUPLICATE_WINDOW_MS, session)) return;
  applyOwnAuthorityFrom(data);
  if (isJsonObject(data.room)) {
    applyRoomSettings(data.room);
    appendWelcome();
  }
  applyPresenceList(data, session, false);
  if (isJsonObject(data.mic)) applyMicReport(data.mic, session);
  sortByMicPlace();
  schedulePresenceRefresh();
}

export const roomHandlers: MessageHandlers = {
  ROOM_STATE(data, session) {
    joinConfirmations.eventReceived(roomNumberOf(data));
    applyRoomState(data, session);
  },

  PRESENCE_STATE(data) {
    // A list without the user is no sign that the join succeeded, so a waiting join stays
    // unsettled.
    if (includesOwnMember(data)) joinConfirmations.eventReceived(roomNumberOf(data));
  },

  ROOM_SYNC(data, session) {
    // The first field that isn't null or undefined decides. Any kind but the two presence ones,
    // even a missing one, is applied as a full room state.
    const kind = textOf(data.kind ?? data.syncKind ?? data.type);
    const isPresence = kind === 'presence' || kind === 'presence_state';
    (isPresence ? applyPresence : applyRoomState)(data, session);
  },
};
