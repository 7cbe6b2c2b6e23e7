import { tr } from '../i18n/translations';
import { type Data, mapOf, textOf } from '../text/lenient';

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

const WORDS = new Map([
  ['SERVER_UNBAN_REQUIRES_RANK_6_OR_8', 'فك حظر السيرفر مسموح للرتب 6 أو 8 أو 9 أو 10 فقط'],
  ['FINAL_BAN_REQUIRES_RANK_8', 'الحظر العام يحتاج رتبة 8 أو أعلى'],
  ['OWNER_PROTECTED', 'لا يمكن تنفيذ الإجراء على مالك الغرفة'],
  ['SAME_MASTER_TIER', 'لا يمكن تنفيذ هذا الإجراء بين رتبتي الماستر 4 و5'],
  ['TARGET_RANK_NOT_LOWER', 'لا يمكن تنفيذ الإجراء على رتبة مساوية أو أعلى'],
  ['ROOM_WRITE_LOCKED_BY_OWNER', 'الكتابة متوقفة مؤقتاً بواسطة المالك العام'],
]);

/** Why the server refused something, in words for the user. */
export function refusalWords(data: Data): string {
  const code = textOf(mapOf(data.details).code) || textOf(data.code);
  if (PERMISSION_CODES.has(code)) return tr('room_permission_denied');
  if (code === 'SERVER_BAN_REQUIRES_ROOT') return tr('server_wide_requires_root');
  return WORDS.get(code) || textOf(data.message) || code || 'حدث خطأ في الاتصال اللحظي';
}
