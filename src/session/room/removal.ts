import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { StateFailure } from '../../remote/failures';
import { isElsewhere, isForGood } from '../../remote/refusal';
import { integerOf, textOf } from '../../text/lenient';
import { sendWaitingMessages } from '../chat/outbox';
import { REMOVALS } from '../members/moderation';
import { forgetPresence } from '../members/presence_lists';
import { stopOwnMic } from '../mic/mic_requests';
import { forgetMicReports } from '../mic/mic_state';
import type { MessageHandlers, RoomSession } from '../room_session';
import { appendSystemLine } from '../system_lines';
import { tellElsewhere } from '../told_elsewhere';

/** By the reason that the server gives, or by what a moderator has done. */
function wayOut(reason: string): RoomState['removedAs'] {
  if (/^kick(ed)?$/.test(reason)) return 'kicked';
  const isBan = REMOVALS.includes(reason) || /^(banned$|block|band)/.test(reason);
  return isBan ? 'banned' : 'otherwise';
}

/**
 * The server has taken the user out of the room. The screen stays, with a line that says so, until
 * the user leaves it.
 */
export function removeOwnMember(reason: string, session: RoomSession): void {
  const { room } = model;
  // A turn at the mic ends with the stay: that alone is told.
  room.ownTurn = null;
  stopOwnMic();
  room.isOwnMicMuted = false;
  room.entry = 'removed';
  room.removedAs = wayOut(reason);
  session.joinedRoomNumber = '';
  appendSystemLine(tr(`removed_${room.removedAs}`));
  tellElsewhere(tr(`removed_${room.removedAs}`));
  sendWaitingMessages();
  forgetPresence(session);
  room.members.clear();
  forgetMicReports();
}

export const removalHandlers: MessageHandlers = {
  // After it some servers send the user out without a reason, or only close the connection.
  ROOM_MOD_EVENT({ action, targetNameId }, session) {
    const measure = textOf(action);
    const isOwn = integerOf(targetNameId) === model.ownNameId;
    if (isOwn && REMOVALS.includes(measure)) removeOwnMember(measure, session);
  },

  ROOM_LEAVE(data, session) {
    const reason = textOf(data.reason);
    const isReplaced = isElsewhere(reason);
    const isRemoved = isForGood(reason) || wayOut(reason) !== 'otherwise';
    if (isRemoved && !isReplaced) return removeOwnMember(reason, session);
    appendSystemLine(tr('removed_otherwise'));
    // Two devices that came back by themselves would take the room from each other without end.
    if (isReplaced) model.room.entry = 'replaced';
    // A server that is about to be restarted sends everybody out. They come back as after any loss.
    else session.transport.lose(new StateFailure(`Sent out of the room: ${reason}`));
  },
};
