import { model } from '../model/model';
import { textOf } from '../text/lenient';
import { stopOwnMic } from './mic_requests';
import { forgetMicReports } from './mic_state';
import { forgetPresence } from './presence_lists';
import { updateUsers } from './repaint';
import type { MessageHandlers, RoomSession } from './room_session';
import { appendSystem } from './system_lines';

function lineOf(reason: string): string {
  if (reason === 'kicked') return 'تم إخراجك من الغرفة';
  return /^(banned$|final_ban$|block|band)/.test(reason)
    ? 'تم حظرك من الغرفة'
    : 'تم الخروج من الغرفة';
}

/**
 * The server has taken the user out of the room. The screen stays, with a line that says so, until
 * the user leaves it.
 */
export function removeSelf(reason: string, session: RoomSession): void {
  const { room } = model;
  stopOwnMic();
  room.localMicSelfMuted = false;
  room.entry = 'removed';
  session.joinedRoomNo = '';
  appendSystem(lineOf(reason), 'RoomAction');
  forgetPresence(session);
  room.members.clear();
  forgetMicReports();
  updateUsers();
}

export const removalHandlers: MessageHandlers = {
  ROOM_LEAVE: ({ reason }, session) => removeSelf(textOf(reason), session),
};
