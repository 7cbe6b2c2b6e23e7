/*
 * Turns a refusal from the server into a sentence for the user. The code is looked up first among
 * the permission codes, which share one text, then among those with a text of their own. Any other
 * code is left to refusalReason, together with the server's message.
 */
import { type TranslationKey, tr } from '../i18n/translations';
import { refusalReason } from '../remote/refusal_reason';
import { type Data, mapOf, textOf } from '../text/lenient';

/**
 * This set is checked before WORDS, so a code listed in both would get the general text.
 */
const PERMISSION_CODES = new Set([
  'FORBIDDEN',
  'MODERATOR_REQUIRED',
  'PERMISSION_KICK_REQUIRED',
  'PERMISSION_MUTE_REQUIRED',
  'PERMISSION_BLOCK_DEVICE_REQUIRED',
  'PERMISSION_BLOCK_IP_REQUIRED',
  'PERMISSION_UNBAN_REQUIRED',
  'PERMISSION_GLOBAL_BAN_REQUIRED',
  'PERMISSION_MIC_CONTROL_REQUIRED',
]);

const WORDS: ReadonlyMap<string, TranslationKey> = new Map([
  ['RATE_LIMIT', 'games_wait_a_little'],
  ['SERVER_BAN_REQUIRES_ROOT', 'server_wide_requires_root'],
  ['CAMERA_NOT_ACTIVE', 'camera_not_active'],
  ['CAMERA_MODS_ONLY', 'camera_refused_admins_only'],
  ['CAMERA_MEMBERS_ONLY', 'camera_refused_members_only'],
  ['CAMERA_DISABLED', 'camera_refused_in_room'],
  ['SERVER_UNBAN_REQUIRES_RANK_6_OR_8', 'refused_server_unban'],
  ['FINAL_BAN_REQUIRES_RANK_8', 'refused_final_ban'],
  ['OWNER_PROTECTED', 'refused_owner_protected'],
  ['SAME_MASTER_TIER', 'refused_same_master_tier'],
  ['TARGET_RANK_NOT_LOWER', 'refused_rank_not_lower'],
  ['ROOM_WRITE_LOCKED_BY_OWNER', 'refused_writing_locked'],
]);

/** Why the server refused something, in words for the user. */
export function refusalWords(data: Data): string {
  // The code in the details wins: FORBIDDEN with OWNER_PROTECTED in its details gives the text for
  // the protected owner. The outer code counts only when the inner one is empty.
  const code = textOf(mapOf(data.details).code) || textOf(data.code);
  if (PERMISSION_CODES.has(code)) return tr('room_permission_denied');
  const words = WORDS.get(code);
  return words ? tr(words) : refusalReason(data.message, code);
}
