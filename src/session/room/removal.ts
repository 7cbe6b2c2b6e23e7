import { type TranslationKey, tr } from '../../i18n/translations';
import type { Removal } from '../../model/join_state';
import { model } from '../../model/model';
import { timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { StateFailure } from '../../remote/failures';
import { integerOf, textOf } from '../../text/lenient_json';
import { readNickname } from '../../text/read_nickname';
import { sendWaitingMessages } from '../chat/outbox';
import { warnIfChatHidden } from '../hidden_chat_warning';
import { changeJoinState } from '../join_state_changes';
import { REMOVALS } from '../members/moderation';
import { forgetMicReports } from '../mic/mic_state';
import { isOwnMember } from '../own_member';
import { perOwner } from '../per_owner';
import type { MessageHandlers, RoomSession } from '../room_session';
import { appendSystemLine } from '../system_lines';

/** By the codes, reasons and measures that the app knows; the rest of what servers say passes. */
const REMOVALS_BY_CODE: Readonly<Record<string, Removal | undefined>> = {
  ...Object.fromEntries(REMOVALS.map((measure) => [measure.toUpperCase(), 'banned'])),
  KICK: 'kicked',
  KICKED: 'kicked',
  ROOM_KICKED: 'kicked',
  BANNED: 'banned',
  ROOM_BANNED: 'banned',
  COUNTRY_BANNED: 'banned',
  DEVICE_BANNED: 'banned',
  DEVICE_REJECTED: 'banned',
  IP_BLOCKED: 'banned',
  APP_BLOCKED: 'banned',
  REMOVED: 'removed',
};

/** How somebody is out of the room for good of whom the server says that; undefined where it passes. */
export function removalBy(code: string): Removal | undefined {
  return REMOVALS_BY_CODE[code.toUpperCase()];
}

/** Of whoever was sent out: at the door the same may be said of the user's own lost connection. */
const REPLACED_REASON = /replaced|duplicate|elsewhere|(other|new)_(device|login|session)/i;

const REMOVAL_TEXTS: Readonly<Record<Removal, TranslationKey>> = {
  kicked: 'removed_kicked',
  banned: 'removed_banned',
  removed: 'removed_otherwise',
};

/**
 * The server has taken the user out of the room. The screen stays, with a line that says so, until
 * the user leaves it.
 */
export function removeOwnMember(why: Removal, session: RoomSession, words?: string): void {
  const { room } = model;
  changeJoinState({ type: 'kept out', reason: { why, words } });
  session.joinedRoomNumber = '';
  appendSystemLine(tr(REMOVAL_TEXTS[why]));
  warnIfChatHidden(tr(REMOVAL_TEXTS[why]));
  sendWaitingMessages();
  room.members.clear();
  forgetMicReports();
}

/** After a kick or ban some servers send the user out without a reason, or only close the connection. */
const NAMED_REMOVAL_WINDOW_MS = 5000;

/** The last one that fits the user by name alone: it may mean a namesake, unless the user is out after it. */
const namedRemoval = perOwner<RoomSession, { last?: { why: Removal; at: number } }>(() => ({}));

/** By what the user is out who turns out to be so within that time; undefined where nothing has fitted them. */
export function removalByName(
  session: RoomSession,
  withinMs = NAMED_REMOVAL_WINDOW_MS,
): Removal | undefined {
  const { last } = namedRemoval(session);
  return last && timeSince(platform.clock, last.at) < withinMs ? last.why : undefined;
}

export const removalHandlers: MessageHandlers = {
  ROOM_MOD_EVENT({ action, targetNameId, targetNickname }, session) {
    const why = REMOVALS.includes(textOf(action)) && removalBy(textOf(action));
    const target = integerOf(targetNameId);
    if (!why || !isOwnMember(target, readNickname(targetNickname, target))) return;
    if (target > 0 && model.ownNameId > 0) removeOwnMember(why, session);
    else namedRemoval(session).last = { why, at: platform.clock.now() };
  },

  ROOM_LEAVE(data, session) {
    const reason = textOf(data.reason);
    const removal = reason
      ? (removalBy(reason) ?? (/^(block|band)/.test(reason) ? 'banned' : undefined))
      : removalByName(session);
    if (removal) return removeOwnMember(removal, session);
    // What is named otherwise, such as a restart, is no removal.
    namedRemoval(session).last = undefined;
    appendSystemLine(tr('removed_otherwise'));
    // Two devices that came back by themselves would take the room from each other without end.
    if (REPLACED_REASON.test(reason))
      changeJoinState({ type: 'kept out', reason: { why: 'elsewhere' } });
    // A server that is about to be restarted sends everybody out. They come back as after any loss.
    else session.transport.lose(new StateFailure(`Sent out of the room: ${reason}`));
  },
};
