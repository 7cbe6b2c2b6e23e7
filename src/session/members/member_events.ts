/*
 * Turns server events about one member into changes of the room's state. Joins and leaves go on to
 * the presence lists, an expired mic turn ends the user's own turn if it was theirs and adds a
 * line, and profile updates are merged into the member before listeners hear of them.
 */
import { tr } from '../../i18n/translations';
import { decodeNickname } from '../../text/decode_nickname';
import {
  integerOf,
  isJsonObject,
  type JsonObject,
  objectOf,
  textOf,
} from '../../text/lenient_json';
import { stopOwnMic } from '../mic/mic_requests';
import { appendRoomEvent } from '../non_message_lines';
import { isOwnMember } from '../own_member';
import type { MessageHandlers } from '../room_session';
import { updateProfile } from './member_list';
import { applyPresenceEvent } from './presence_lists';
import { profileChanges, readChangedPart } from './profile_changes';

function handleMicExpiry(data: JsonObject): void {
  const nameId = integerOf(data.nameId);
  const name = decodeNickname(data.nickname, nameId);
  if (isOwnMember(nameId, name)) stopOwnMic();
  appendRoomEvent(
    name ? tr('system_mic_time_expired_for', { name }) : tr('system_mic_time_expired'),
  );
}

/** Events about a single member of the room. */
export const memberEventHandlers: MessageHandlers = {
  ROOM_EVENT(data, session) {
    const type = textOf(data.type).toLowerCase();
    if (type === 'join' || type === 'leave') {
      applyPresenceEvent(type, data, session);
      return;
    }
    if (type === 'mic_expired') handleMicExpiry(data);
  },

  PROFILE_UPDATED(data) {
    const [profile, member] = [objectOf(data.profile), objectOf(data.member)];
    // The member's own id wins over the profile's, and that over the event's.
    const nameId = integerOf(member.nameId ?? profile.nameId ?? data.nameId);
    if (nameId <= 0) return;
    // `type` describes the change, not the member. The same is true of `status` if the message contains
    // a profile.
    const eventFields = {
      type: undefined,
      ...(isJsonObject(data.profile) && { status: undefined }),
    };
    // Later spreads win, so a `status` inside the profile or member survives although the event's
    // own is blanked.
    updateProfile(nameId, { ...data, ...eventFields, ...profile, ...member });
    // Emitted after the update, so listeners find the member already changed.
    profileChanges.emit({ nameId, part: readChangedPart(data) });
  },
};
