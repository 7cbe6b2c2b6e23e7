import { spelledOut, tr } from '../i18n/translations';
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
  [
    'SERVER_UNBAN_REQUIRES_RANK_6_OR_8',
    {
      ar: 'فك حظر السيرفر مسموح للرتب 6 أو 8 أو 9 أو 10 فقط',
      en: 'Only ranks 6, 8, 9 and 10 lift a server ban',
      fr: 'Seuls les rangs 6, 8, 9 et 10 lèvent un bannissement du serveur',
    },
  ],
  [
    'FINAL_BAN_REQUIRES_RANK_8',
    {
      ar: 'الحظر العام يحتاج رتبة 8 أو أعلى',
      en: 'A general ban needs rank 8 or above',
      fr: 'Le bannissement général demande le rang 8 ou plus',
    },
  ],
  [
    'OWNER_PROTECTED',
    {
      ar: 'لا يمكن تنفيذ الإجراء على مالك الغرفة',
      en: 'This cannot be done to the owner of the room',
      fr: 'Impossible de faire cela au propriétaire du salon',
    },
  ],
  [
    'SAME_MASTER_TIER',
    {
      ar: 'لا يمكن تنفيذ هذا الإجراء بين رتبتي الماستر 4 و5',
      en: 'Masters of ranks 4 and 5 cannot do this to each other',
      fr: 'Les maîtres de rang 4 et 5 ne peuvent pas se faire cela',
    },
  ],
  [
    'TARGET_RANK_NOT_LOWER',
    {
      ar: 'لا يمكن تنفيذ الإجراء على رتبة مساوية أو أعلى',
      en: 'This cannot be done to an equal or higher rank',
      fr: 'Impossible de faire cela à un rang égal ou supérieur',
    },
  ],
  [
    'ROOM_WRITE_LOCKED_BY_OWNER',
    {
      ar: 'الكتابة متوقفة مؤقتاً بواسطة المالك العام',
      en: 'The general owner has stopped writing for now',
      fr: 'Le propriétaire général a suspendu l’écriture',
    },
  ],
]);

const UNKNOWN = {
  ar: 'حدث خطأ في الاتصال اللحظي',
  en: 'Something went wrong in the live connection',
  fr: 'Une erreur est survenue dans la connexion en direct',
};

/** Why the server refused something, in words for the user. */
export function refusalWords(data: Data): string {
  const code = textOf(mapOf(data.details).code) || textOf(data.code);
  if (PERMISSION_CODES.has(code)) return tr('room_permission_denied');
  if (code === 'SERVER_BAN_REQUIRES_ROOT') return tr('server_wide_requires_root');
  const words = WORDS.get(code);
  return words ? spelledOut(words) : textOf(data.message) || code || spelledOut(UNKNOWN);
}
