import { type TranslationKey, tr } from '../../i18n/translations';
import type { Member } from '../../model/members';
import { model } from '../../model/model';
import { isSameNick, type Nickname, nameOrId } from '../../model/nicknames';
import type { Outcome } from '../../remote/outcome';
import type { RefusalMessages } from '../../remote/refusal';
import type { Transport } from '../../remote/transport';
import { bidiIsolate } from '../../text/bidi';
import { decodeNickname } from '../../text/decode_nickname';
import { entryOf, integerOf, isJsonObject, type JsonObject, textOf } from '../../text/lenient_json';
import { EventConfirmations } from '../event_confirmations';
import { warnIfChatHidden } from '../hidden_chat_warning';
import { type MemberUpdate, type Person, readActor } from '../member_reader';
import { stopOwnMic } from '../mic/mic_requests';
import { appendRoomEvent } from '../non_message_lines';
import { isOwnMember } from '../own_member';
import { schedulePresenceRefresh } from '../presence';
import { sendRequest } from '../requests';
import type { MessageHandlers } from '../room_session';
import { requestAboutMember } from './member_request';
import type { ModerationAction } from './rights';

/** The translation keys of an action's messages, with and without the member's name. */
type LineKeys = readonly [TranslationKey, TranslationKey];

/** The messages for all moderation actions, including those that only other clients offer. */
const LINES: Readonly<Record<ModerationAction, LineKeys> & Record<string, LineKeys>> = {
  kick: ['moderated_kick_for', 'moderated_kick'],
  mute: ['moderated_mute_for', 'moderated_mute'],
  unmute: ['moderated_unmute_for', 'moderated_unmute'],
  ban: ['moderated_ban_for', 'moderated_ban'],
  unban: ['moderated_unban_for', 'moderated_unban'],
  admin_upsert: ['moderated_admin_upsert_for', 'moderated_admin_upsert'],
  admin_delete: ['moderated_admin_delete_for', 'moderated_admin_delete'],
  block_pc: ['moderated_block_pc_for', 'moderated_block_pc'],
  block_ip: ['moderated_block_ip_for', 'moderated_block_ip'],
  band_pc: ['moderated_band_pc_for', 'moderated_band_pc'],
  band_ip: ['moderated_band_ip_for', 'moderated_band_ip'],
  final_ban: ['moderated_final_ban_for', 'moderated_final_ban'],
  black_ban: ['moderated_final_ban_for', 'moderated_final_ban'],
  software_ban: ['moderated_final_ban_for', 'moderated_final_ban'],
  final_unban: ['moderated_final_unban_for', 'moderated_final_unban'],
  mic_pull: ['moderated_mic_pull_for', 'moderated_mic_pull'],
  mic_pull_all_but_selected: [
    'moderated_mic_pull_all_but_selected_for',
    'moderated_mic_pull_all_but_selected',
  ],
  mic_give: ['moderated_mic_give_for', 'moderated_mic_give'],
  mic_duplex: ['moderated_mic_duplex_for', 'moderated_mic_duplex'],
  camera_disable: ['moderated_camera_disable_for', 'moderated_camera_disable'],
  unblock_pc: ['moderated_unblock_pc_for', 'moderated_unblock_pc'],
  unblock_ip: ['moderated_unblock_ip_for', 'moderated_unblock_ip'],
  unband_pc: ['moderated_unband_pc_for', 'moderated_unband_pc'],
  unband_ip: ['moderated_unband_ip_for', 'moderated_unband_ip'],
  mic_pull_all: ['moderated_mic_pull_all', 'moderated_mic_pull_all'],
  mic_pull_all_except_me: [
    'moderated_mic_pull_all_but_moderator',
    'moderated_mic_pull_all_but_moderator',
  ],
  owner_write_lock_on: ['owner_write_lock_enabled', 'owner_write_lock_enabled'],
  owner_write_lock_off: ['owner_write_lock_disabled', 'owner_write_lock_disabled'],
  mic_time_reset: ['system_mic_time_renewed_for', 'system_mic_time_renewed'],
  mic_time_unlimited: ['system_mic_time_unlimited_for', 'system_mic_time_unlimited'],
};

/** Actions that remove the member from the room, as soon as the server confirms them. */
export const REMOVALS: readonly string[] = [
  'kick',
  'ban',
  'block_pc',
  'block_ip',
  'band_pc',
  'band_ip',
  'final_ban',
  'black_ban',
  'software_ban',
];

/**
 * Actions that need no separate warning: the user is already told that the stay in the room, the turn
 * at the mic or the camera has ended.
 */
const ANNOUNCED_ELSEWHERE: readonly string[] = [...REMOVALS, 'mic_pull', 'camera_disable'];

function lineText(action: string, name: string): string {
  const lines = entryOf(LINES, action);
  if (!lines) return `${action} ${bidiIsolate(name)}`;
  const [withName, withoutName] = lines;
  return name ? tr(withName, { name }) : tr(withoutName);
}

function applyToMember(member: Member, action: string, role: string): void {
  const change = (changes: MemberUpdate) => model.room.members.change(member, changes);
  if (action === 'mute') change({ textMuted: true });
  if (action === 'unmute') change({ textMuted: false });
  if (action === 'camera_disable') change({ isCameraOn: false });
  if (action === 'admin_upsert' && role === 'admin') change({ rank: 2 });
  if (action === 'admin_upsert' && role === 'mod') change({ rank: 1 });
  if (action === 'admin_delete' && [1, 2].includes(member.rank)) change({ rank: 0 });
}

/** Whether the action takes the mic from the user, if they have it. */
function takesOwnMic(action: string, isOwn: boolean, actor: Nickname): boolean {
  switch (action) {
    case 'mic_pull':
      return isOwn;
    case 'mic_pull_all':
      return true;
    case 'mic_pull_all_but_selected':
      return !isOwn;
    case 'mic_pull_all_except_me':
      // Some servers send the moderator as the target, others the member whose menu was used.
      return !isSameNick(actor, model.ownNickname) && !isOwn;
    default:
      return false;
  }
}

/**
 * The server announces each moderation action to the whole room. This counts as the reply, even if
 * another moderator has taken the same action.
 */
export const moderationConfirmations = new EventConfirmations();

/**
 * The key of a moderation action in `moderationConfirmations`; the id is 0 if the action has no single
 * target.
 */
export const moderationKey = (nameId: number, action: string) => `${action} ${nameId}`;

export const moderationHandlers: MessageHandlers = {
  ROOM_MOD_EVENT(data) {
    const action = textOf(data.action);
    if (action === '') return;
    const target = integerOf(data.targetNameId);
    moderationConfirmations.eventReceived(moderationKey(target, action));
    const actor = readActor(data);
    const member = model.room.members.find(target);
    if (member) applyToMember(member, action, textOf(data.role).toLowerCase());
    if (REMOVALS.includes(action)) schedulePresenceRefresh();
    const targetName = decodeNickname(data.targetNickname, target);
    const name = nameOrId(targetName || member?.nickname, target);
    const isOwn = isOwnMember(target, name);
    if (takesOwnMic(action, isOwn, actor)) stopOwnMic();
    const line = lineText(action, name);
    appendRoomEvent(line, { actor, target: name });
    const isByAnother = isOwn && !isSameNick(actor, model.ownNickname);
    if (isByAnother && !ANNOUNCED_ELSEWHERE.includes(action)) warnIfChatHidden(line);
  },
};

export interface Moderation {
  readonly action: ModerationAction;
  readonly reason?: string;
  readonly durationSec?: number;
}

const REFUSAL_MESSAGES: RefusalMessages = { byCode: { NOT_ON_MIC: 'refused_not_on_mic' } };

/** Applies a moderation action to a member of the room. */
export function moderate(person: Person, moderation: Moderation): Promise<Outcome> {
  const send = (transport: Transport, member: Member) => {
    const targetNameId = member.nameId;
    const reply = transport.roomMod({
      ...moderation,
      targetNameId,
      roomNo: model.room.number,
      targetNickname: member.writtenName,
      targetConId: member.countryId,
      targetCountryAr: member.countryAr,
      targetCountryEn: member.countryEn,
    });
    return moderationConfirmations.replyOrEvent(
      moderationKey(targetNameId, moderation.action),
      reply,
    );
  };
  return requestAboutMember(person, send, REFUSAL_MESSAGES);
}

/** Stops everybody from writing in an emergency, or allows it again. */
export function lockWriting(isLocked: boolean): Promise<Outcome> {
  const action = isLocked ? 'owner_write_lock_on' : 'owner_write_lock_off';
  return sendRequest((transport) => {
    const reply = transport.roomMod({
      action,
      reason: 'owner_emergency_write_control',
      targetNameId: 0,
      roomNo: model.room.number,
    });
    return moderationConfirmations.replyOrEvent(moderationKey(0, action), reply);
  });
}

/** Loads the information about a member that only moderators may see; null if the server doesn't send it. */
export async function loadMemberInformation(targetNameId: number): Promise<JsonObject | null> {
  const roomNo = model.room.number;
  const outcome = await sendRequest((transport) => transport.userInfo({ roomNo, targetNameId }));
  return outcome.status === 'done' && isJsonObject(outcome.reply.user) ? outcome.reply.user : null;
}

export function changeRoomPassword(change: {
  readonly kind: 'master' | 'admin';
  readonly oldPassword: string;
  readonly newPassword: string;
  /** The room's code, which is needed only for the master password. */
  readonly code: string;
}): Promise<Outcome> {
  return sendRequest((transport) =>
    transport.roomPasswordChange({ ...change, roomNo: model.room.number }),
  );
}
