/*
 * Applies the server's messages about the whole room, single events in it and changed profiles.
 * The handler table is looked up by message name, and ROOM_SYNC passes its data on to the presence
 * path or the full-state path. A full state goes through join, authority, settings, members and
 * microphones in that order, then a sort and a repaint.
 */
import { tr } from '../i18n/translations';
import { type Data, integerOf, isMap, mapOf, textOf } from '../text/lenient';
import { confirmJoin } from './arrival';
import { updateProfile } from './member_list';
import { memory } from './memory';
import { stopOwnMic } from './mic_requests';
import { applyMicReport, sortUsersByMicRole } from './mic_state';
import { schedulePresenceRefresh } from './presence';
import { applyPresenceList, followPresence, followTransition, syncHash } from './presence_lists';
import { RecentKeys } from './recent_keys';
import { updateUsers } from './repaint';
import { payloadRoomNo } from './room_filter';
import type { MessageHandlers, RoomSession } from './room_session';
import { applyRoomSettings } from './room_settings';
import { applySelfAuthorityOf, localRoomNameId } from './self';
import { appendRoomWelcomeFromSettings, appendSystem } from './system_lines';

const SAME_STATE_MS = 4500;

/**
 * Kept by session, so a state with a known hash is applied again after a reconnect.
 */
const applied = memory<RoomSession, RecentKeys<string>>(() => new RecentKeys());

/** The room as a whole: the answer to an entry, and whenever the server finds it useful. */
function followRoomState(data: Data, session: RoomSession): void {
  confirmJoin(session, payloadRoomNo(data));
  const hash = syncHash(data, 'stateHash');
  // Comes after the join is confirmed, so a repeated state still confirms it. A state without a
  // hash is applied each time.
  if (hash && applied(session).isRepeated(hash, SAME_STATE_MS)) return;
  applySelfAuthorityOf(data);
  if (isMap(data.room)) {
    applyRoomSettings(data.room);
    appendRoomWelcomeFromSettings(data.room, 'ROOM_STATE');
  }
  applyPresenceList(data, session, false);
  if (isMap(data.mic)) applyMicReport(data.mic, session);
  sortUsersByMicRole();
  updateUsers();
  schedulePresenceRefresh();
}

/**
 * The line appears whoever's time ran out, but only the user's own number stops the microphone
 * here.
 */
function followMicExpiry(data: Data): void {
  if (integerOf(data.nameId) === localRoomNameId()) stopOwnMic();
  const name = textOf(data.nickname);
  const line = name ? tr('system_mic_time_expired_for', { name }) : tr('system_mic_time_expired');
  appendSystem(line, 'RoomAction');
}

export const roomHandlers: MessageHandlers = {
  ROOM_STATE: followRoomState,

  ROOM_SYNC(data, session) {
    const kind = textOf(data.kind ?? data.syncKind ?? data.type);
    const isPresence = kind === 'presence' || kind === 'presence_state';
    // A sync of any other kind, or of none, counts as a full room state.
    (isPresence ? followPresence : followRoomState)(data, session);
  },

  ROOM_EVENT(data, session) {
    const type = textOf(data.type).toLowerCase();
    if (type === 'join' || type === 'leave') {
      followTransition(type, data, session);
      return;
    }
    if (type === 'mic_expired') followMicExpiry(data);
    updateUsers();
  },

  PROFILE_UPDATED(data) {
    // Fields of `member` win over those of `profile`; without a `profile` map the message itself
    // is the base.
    const profile = { ...(isMap(data.profile) ? data.profile : data), ...mapOf(data.member) };
    const nameId = integerOf(profile.nameId ?? data.nameId);
    if (nameId <= 0) return;
    updateProfile(nameId, profile);
    updateUsers();
  },
};
