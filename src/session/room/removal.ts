import { type TranslationKey, tr } from '../../i18n/translations';
import type { Removal } from '../../model/join_state';
import { model } from '../../model/model';
import { timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { OperationFailure } from '../../remote/failures';
import { decodeNickname } from '../../text/decode_nickname';
import { integerOf, textOf } from '../../text/lenient_json';
import { sendWaitingMessages } from '../chat/outbox';
import { warnIfChatHidden } from '../hidden_chat_warning';
import { changeJoinState } from '../join_state_changes';
import { REMOVALS } from '../members/moderation';
import { clearMicLists } from '../mic/mic_state';
import { appendRoomEvent } from '../non_message_lines';
import { isOwnMember } from '../own_member';
import { perOwner } from '../per_owner';
import type { MessageHandlers, RoomSession } from '../room_session';

/**
 * The kind of removal for each error code, reason and moderation action that the app knows. Everything else
 * that servers send counts as temporary.
 */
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

/** The kind of permanent removal that this code stands for; undefined if the problem is temporary. */
export function removalForCode(code: string): Removal | undefined {
  return REMOVALS_BY_CODE[code.toUpperCase()];
}

/**
 * Reasons for a removal which mean that the user has entered elsewhere. They aren't checked in replies to a
 * join, where they might refer to the user's own lost connection.
 */
const REPLACED_REASON = /replaced|duplicate|elsewhere|(other|new)_(device|login|session)/i;

const REMOVAL_TEXTS: Readonly<Record<Removal, TranslationKey>> = {
  kicked: 'removed_kicked',
  banned: 'removed_banned',
  removed: 'removed_otherwise',
};

/**
 * Called when the server has removed the user from the room. The room's screen stays open until the user
 * leaves, with a line that explains the removal.
 */
export function removeOwnMember(why: Removal, session: RoomSession, message?: string): void {
  const { room } = model;
  changeJoinState({ type: 'kept out', reason: { why, message } });
  session.joinedRoomNumber = '';
  appendRoomEvent(tr(REMOVAL_TEXTS[why]));
  warnIfChatHidden(tr(REMOVAL_TEXTS[why]));
  sendWaitingMessages();
  room.members.clear();
  clearMicLists();
}

/**
 * Some servers give no reason when they remove a user after a kick or ban, or only close the connection.
 * The kick or ban counts as the reason if it happened within this time before.
 */
const NAMED_REMOVAL_WINDOW_MS = 5000;

/**
 * The last kick or ban that matches the user by nickname only. It may be meant for another person with the
 * same name, unless the user is found to be outside the room soon afterwards.
 */
const namedRemoval = perOwner<RoomSession, { last?: { why: Removal; at: number } }>(() => ({}));

/**
 * The kick or ban that explains why the user is outside; undefined if none matched their name within this
 * time.
 */
export function recentRemovalByName(
  session: RoomSession,
  withinMs = NAMED_REMOVAL_WINDOW_MS,
): Removal | undefined {
  const { last } = namedRemoval(session);
  return last && timeSince(platform.clock, last.at) < withinMs ? last.why : undefined;
}

export const removalHandlers: MessageHandlers = {
  ROOM_MOD_EVENT({ action, targetNameId, targetNickname }, session) {
    const why = REMOVALS.includes(textOf(action)) && removalForCode(textOf(action));
    const target = integerOf(targetNameId);
    if (!why || !isOwnMember(target, decodeNickname(targetNickname, target))) return;
    if (target > 0 && model.ownNameId > 0) removeOwnMember(why, session);
    else namedRemoval(session).last = { why, at: platform.clock.now() };
  },

  ROOM_LEAVE(data, session) {
    const reason = textOf(data.reason);
    const removal = reason
      ? (removalForCode(reason) ?? (/^(block|band)/.test(reason) ? 'banned' : undefined))
      : recentRemovalByName(session);
    if (removal) return removeOwnMember(removal, session);
    // Any other reason, such as a restart, doesn't count as a removal.
    namedRemoval(session).last = undefined;
    appendRoomEvent(tr('removed_otherwise'));
    // If two devices reconnected automatically, they would keep taking the room from each other.
    if (REPLACED_REASON.test(reason))
      changeJoinState({ type: 'kept out', reason: { why: 'elsewhere' } });
    // A server that is about to restart removes everybody from the room. The user reconnects as after any
    // lost connection.
    else session.transport.drop(new OperationFailure(`Sent out of the room: ${reason}`));
  },
};
