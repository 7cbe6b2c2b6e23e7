/** Refusals that clients show to their users as the service words them. */
const WORDS: Record<string, { ar: string; en: string }> = {
  TOO_MANY_TRIES: {
    ar: 'محاولات خاطئة كثيرة. انتظر دقيقة ثم حاول من جديد.',
    en: 'Too many wrong passwords. Wait a minute, then try again.',
  },
  RATE_LIMIT: {
    ar: 'انتظر قليلاً قبل المحاولة مجدداً',
    en: 'Wait a little before you try again',
  },
  MUTED: { ar: 'أنت مكتوم في هذه الغرفة', en: 'You are muted in this room' },
  MEDIA_NOT_ALLOWED: { ar: 'الصور للأعضاء فقط', en: 'Only members send photos' },
  PRIVATE_NOT_ALLOWED: {
    ar: 'المحادثات الخاصة غير متاحة لك في هذه الغرفة',
    en: 'You cannot write in private in this room',
  },
  PRIVATE_REFUSED: {
    ar: 'هذا المستخدم لا يستقبل رسائلك الخاصة',
    en: 'This user does not take your private messages',
  },
  USER_NOT_FOUND: { ar: 'المستخدم غير موجود', en: 'There is no such user' },
  USER_NOT_IN_ROOM: { ar: 'غادر المستخدم الغرفة', en: 'The user has left the room' },
  CALL_BUSY: {
    ar: 'هناك مكالمة أخرى جارية عند أحدكما',
    en: 'One of you is on another call',
  },
  ROOM_NOT_FOUND: { ar: 'الغرفة غير موجودة', en: 'There is no such room' },
  SESSION_REPLACED: {
    ar: 'دخلت بهذا الاسم من نافذة أخرى',
    en: 'You have entered with this name in another window',
  },
  NOT_ENOUGH_COINS: { ar: 'رصيدك من الكوينز لا يكفي', en: 'You do not have enough coins' },
  TABLE_FULL: { ar: 'الطاولة مكتملة', en: 'The table is full' },
  GAME_HAS_BEGUN: { ar: 'بدأت اللعبة، يمكنك المشاهدة', en: 'The game has begun: you can watch it' },
  GAME_NOT_FOUND: { ar: 'انتهت هذه اللعبة', en: 'This game is over' },
  TOO_MANY_GAMES: { ar: 'لديك ألعاب كثيرة مفتوحة', en: 'You are in too many games' },
  MOVE_NOT_LEGAL: { ar: 'الحركة غير مسموحة', en: 'This move is not allowed' },
  MOVE_POSSIBLE: { ar: 'ما زالت لديك حركة ممكنة', en: 'You can still move' },
  CELL_TAKEN: { ar: 'هذه الخانة محجوزة', en: 'This cell is taken' },
  PASSWORD_WRONG: {
    ar: 'كلمة المرور الحالية أو كود الغرفة غير صحيح',
    en: 'The current password or the room code is wrong',
  },
  PASSWORD_TAKEN: {
    ar: 'كلمة المرور هذه مستخدمة لرتبة أخرى',
    en: 'Another rank has this password',
  },
  ADMIN_ALREADY_EXISTS: {
    ar: 'يوجد حساب بهذا الاسم في الغرفة',
    en: 'The room has an account of that name already',
  },
  ADMIN_NOT_FOUND: { ar: 'لم يعد هذا الحساب موجوداً', en: 'This account no longer exists' },
  TOO_MANY_ADMINS: { ar: 'عدد الحسابات في الغرفة كامل', en: 'The room has no place for another' },
  BAD_NAME: { ar: 'هذا الاسم غير مسموح', en: 'This name is not allowed' },
  BAD_PASSWORD: {
    ar: 'كلمة المرور يجب أن تكون 4 أحرف على الأقل',
    en: 'The password needs at least 4 characters',
  },
  BAN_NOT_FOUND: { ar: 'تم فك هذا الحظر من قبل', en: 'This ban has been lifted already' },
  TEXT_TOO_LONG: { ar: 'النص طويل جداً', en: 'The text is too long' },
  TOO_MANY_PHOTOS: { ar: 'لديك عدد كامل من الصور', en: 'You have no room for another photo' },
  TOO_MANY_POSTS: { ar: 'لديك منشورات كثيرة', en: 'You have too many posts' },
  TOO_MANY_COMMENTS: { ar: 'التعليقات هنا مكتملة', en: 'There is no room for another comment' },
  POST_NOT_FOUND: { ar: 'حُذف هذا المنشور', en: 'This post has been deleted' },
  NOT_A_PICTURE: { ar: 'هذا الملف ليس صورة', en: 'This file is no picture' },
  TIER_TOO_LOW: { ar: 'هذا لفئة أعلى من الأسماء', en: 'This is for names of a higher class' },
  WARNINGS_DISABLED: { ar: 'التحذيرات متوقفة في هذه الغرفة', en: 'This room allows no warnings' },
};

/** `locale` as the client's device names it. */
export const refusalWords = (code: string, locale: string): string | undefined =>
  WORDS[code]?.[locale.toLowerCase().startsWith('ar') ? 'ar' : 'en'];

/** For those whose language the service doesn't know. */
export function refusalInBothLanguages(code: string): string | undefined {
  // Codes are matched exactly, and a refusal need not have an entry: MUTED is found, while
  // FORBIDDEN gives undefined. Since WORDS accepts any string as a key, the compiler doesn't
  // notice a misspelt or missing code, and the caller has to be ready for undefined. refusalWords
  // treats unknown codes the same way, but it picks one language by the locale and uses English
  // for whatever doesn't begin with "ar". Here no locale is given, so the whole entry is kept for
  // the next line.
  const words = WORDS[code];
  // Arabic comes first, then English after a line break; for CELL_TAKEN the second line is "This
  // cell is taken". No text in the table contains a line break itself, so the result has two
  // lines, and a text added with a break would change that. The && hands undefined on for an
  // unknown code; without it, reading words.ar would throw. An entry is an object and so never
  // falsy. Another language has to be added to this template by hand, besides the type and the
  // entries.
  return words && `${words.ar}\n${words.en}`;
}
