/** Messages for errors, which clients show to the user unchanged. */
const TEXTS: Record<string, { ar: string; en: string; fr: string }> = {
  TOO_MANY_TRIES: {
    ar: 'محاولات خاطئة كثيرة. انتظر دقيقة ثم حاول من جديد.',
    en: 'Too many wrong passwords. Wait a minute, then try again.',
    fr: 'Trop de mots de passe erronés. Patientez une minute, puis réessayez.',
  },
  RATE_LIMIT: {
    ar: 'انتظر قليلاً قبل المحاولة مجدداً',
    en: 'Wait a little before you try again',
    fr: 'Patientez un peu avant de réessayer',
  },
  MUTED: {
    ar: 'أنت مكتوم في هذه الغرفة',
    en: 'You are muted in this room',
    fr: 'Vous n’avez pas la parole dans ce salon',
  },
  MEDIA_NOT_ALLOWED: {
    ar: 'الصور للأعضاء فقط',
    en: 'Only members send photos',
    fr: 'Seuls les membres envoient des photos',
  },
  PRIVATE_NOT_ALLOWED: {
    ar: 'المحادثات الخاصة غير متاحة لك في هذه الغرفة',
    en: 'You cannot write in private in this room',
    fr: 'Vous ne pouvez pas écrire en privé dans ce salon',
  },
  PRIVATE_REFUSED: {
    ar: 'هذا المستخدم لا يستقبل رسائلك الخاصة',
    en: 'This user does not take your private messages',
    fr: 'Cette personne ne reçoit pas vos messages privés',
  },
  USER_NOT_FOUND: {
    ar: 'المستخدم غير موجود',
    en: 'There is no such user',
    fr: 'Cette personne est introuvable',
  },
  USER_NOT_IN_ROOM: {
    ar: 'غادر المستخدم الغرفة',
    en: 'The user has left the room',
    fr: 'Cette personne a quitté le salon',
  },
  CALL_BUSY: {
    ar: 'هناك مكالمة أخرى جارية عند أحدكما',
    en: 'One of you is on another call',
    fr: 'L’un de vous est déjà en appel',
  },
  ROOM_NOT_FOUND: {
    ar: 'الغرفة غير موجودة',
    en: 'There is no such room',
    fr: 'Ce salon n’existe pas',
  },
  ROOM_PASSWORD_WRONG: {
    ar: 'كلمة السر هذه لا تفتح الغرفة',
    en: 'This password does not open the room',
    fr: 'Ce mot de passe n’ouvre pas ce salon',
  },
  SESSION_REPLACED: {
    ar: 'دخلت بهذا الاسم من نافذة أخرى',
    en: 'You have entered with this name in another window',
    fr: 'Vous êtes entré avec ce nom dans une autre fenêtre',
  },
  NOT_ENOUGH_COINS: {
    ar: 'رصيدك من الكوينز لا يكفي',
    en: 'You do not have enough coins',
    fr: 'Vous n’avez pas assez de crédits',
  },
  TABLE_FULL: { ar: 'الطاولة مكتملة', en: 'The table is full', fr: 'La table est complète' },
  GAME_HAS_BEGUN: {
    ar: 'بدأت اللعبة، يمكنك المشاهدة',
    en: 'The game has begun: you can watch it',
    fr: 'La partie a commencé : vous pouvez la regarder',
  },
  GAME_NOT_FOUND: {
    ar: 'انتهت هذه اللعبة',
    en: 'This game is over',
    fr: 'Cette partie est terminée',
  },
  TOO_MANY_GAMES: {
    ar: 'لديك ألعاب كثيرة مفتوحة',
    en: 'You are in too many games',
    fr: 'Vous êtes dans trop de parties',
  },
  MOVE_NOT_LEGAL: {
    ar: 'الحركة غير مسموحة',
    en: 'This move is not allowed',
    fr: 'Ce coup est interdit',
  },
  MOVE_POSSIBLE: {
    ar: 'ما زالت لديك حركة ممكنة',
    en: 'You can still move',
    fr: 'Vous pouvez encore jouer',
  },
  CELL_TAKEN: { ar: 'هذه الخانة محجوزة', en: 'This cell is taken', fr: 'Cette case est prise' },
  PASSWORD_WRONG: {
    ar: 'كلمة المرور الحالية أو كود الغرفة غير صحيح',
    en: 'The current password or the room code is wrong',
    fr: 'Le mot de passe actuel ou le code du salon est faux',
  },
  PASSWORD_TAKEN: {
    ar: 'كلمة المرور هذه مستخدمة لرتبة أخرى',
    en: 'Another rank has this password',
    fr: 'Un autre rang a déjà ce mot de passe',
  },
  ADMIN_ALREADY_EXISTS: {
    ar: 'يوجد حساب بهذا الاسم في الغرفة',
    en: 'The room has an account of that name already',
    fr: 'Le salon a déjà un compte de ce nom',
  },
  ADMIN_NOT_FOUND: {
    ar: 'لم يعد هذا الحساب موجوداً',
    en: 'This account no longer exists',
    fr: 'Ce compte n’existe plus',
  },
  TOO_MANY_ADMINS: {
    ar: 'عدد الحسابات في الغرفة كامل',
    en: 'The room has no place for another',
    fr: 'Le salon n’a plus de place pour un autre compte',
  },
  BAD_NAME: {
    ar: 'هذا الاسم غير مسموح',
    en: 'This name is not allowed',
    fr: 'Ce nom n’est pas autorisé',
  },
  BAD_PASSWORD: {
    ar: 'كلمة المرور يجب أن تكون 4 أحرف على الأقل',
    en: 'The password needs at least 4 characters',
    fr: 'Le mot de passe doit avoir au moins 4 caractères',
  },
  BAN_NOT_FOUND: {
    ar: 'تم فك هذا الحظر من قبل',
    en: 'This ban has been lifted already',
    fr: 'Ce bannissement est déjà levé',
  },
  TEXT_TOO_LONG: { ar: 'النص طويل جداً', en: 'The text is too long', fr: 'Le texte est trop long' },
  TOO_MANY_PHOTOS: {
    ar: 'لديك عدد كامل من الصور',
    en: 'You have no room for another photo',
    fr: 'Vous n’avez plus de place pour une photo',
  },
  TOO_MANY_POSTS: {
    ar: 'لديك منشورات كثيرة',
    en: 'You have too many posts',
    fr: 'Vous avez trop de publications',
  },
  TOO_MANY_COMMENTS: {
    ar: 'التعليقات هنا مكتملة',
    en: 'There is no room for another comment',
    fr: 'Il n’y a plus de place pour un commentaire',
  },
  POST_NOT_FOUND: {
    ar: 'حُذف هذا المنشور',
    en: 'This post has been deleted',
    fr: 'Cette publication a été supprimée',
  },
  NOT_A_PICTURE: {
    ar: 'هذا الملف ليس صورة، أو أنه أكبر من 2 ميغابايت',
    en: 'This file is no picture, or larger than 2 MB',
    fr: 'Ce fichier n’est pas une image, ou dépasse 2 Mo',
  },
  TIER_TOO_LOW: {
    ar: 'هذا لفئة أعلى من الأسماء',
    en: 'This is for names of a higher class',
    fr: 'Réservé aux noms d’un niveau supérieur',
  },
  WARNINGS_DISABLED: {
    ar: 'التحذيرات متوقفة في هذه الغرفة',
    en: 'This room allows no warnings',
    fr: 'Ce salon n’autorise pas les avertissements',
  },
};

/** `locale` is the language of the client or of its device: "ar", "fr_CA"... */
export function refusalText(code: string, locale: string): string | undefined {
  // Only the first two letters count, in either case: "fr_CA", "fr-CA" and "FR" all become "fr".
  // The region may follow any separator because it is cut off. The cut also makes a longer
  // language tag match by its beginning, so "arz" counts as "ar". An empty locale stays empty and
  // causes no error, but a locale of null or undefined would throw here.
  const language = locale.toLowerCase().slice(0, 2);
  // Languages other than Arabic and French fall back to English, so "de" reads the English text.
  // The comparison also narrows the string to the keys of an entry, which the type checker needs
  // for the index. A code without an entry, such as FORBIDDEN, gives undefined instead of
  // throwing, and the caller has to choose a substitute. A further language needs a field in the
  // type of TEXTS, a text in each entry and a place in this condition; without the last, its
  // speakers would go on reading English.
  return TEXTS[code]?.[language === 'ar' || language === 'fr' ? language : 'en'];
}

/** The error message in all languages, for clients whose language is unknown. */
export function refusalInAllLanguages(code: string): string | undefined {
  // The code has to match a key exactly, capitals included: "MUTED" is found, "muted" is not.
  // TEXTS accepts any string as a key, so the compiler reports neither a misspelt code nor a
  // missing entry. The result may therefore be undefined, and the next line must keep its test for
  // that.
  const texts = TEXTS[code];
  // An entry is an object and therefore truthy, so the && stops only at a missing one and passes
  // undefined on, where the template alone would throw on texts.ar. The order is fixed: Arabic,
  // English, French, one line each, as none of the texts contains a line break. For TABLE_FULL the
  // second line is "The table is full" and the third "La table est complète". The languages are
  // named one by one, so a new one doesn't appear here until it is added to the template.
  return texts && `${texts.ar}\n${texts.en}\n${texts.fr}`;
}
