/**
 * Picks the bot's reply to a message by matching regular expressions against its text. Topics are
 * tried in order, and the first match supplies both the wording and any photo, video or sticker;
 * without a match, the fallback answers are used. The language is detected separately, from the
 * script and words of the message, and a counter passed by the caller rotates through alternative
 * answers. Nothing is remembered between calls, so the same text and counter give the same reply.
 */
type Language = 'ar' | 'en' | 'fr';

interface Topic {
  /**
   * Arabic words stand outside the \b(...)\b groups: \b treats only Latin letters, digits and
   * underscores as word characters, so it would find no boundary between a space and an Arabic
   * letter.
   */
  about: RegExp;
  answers: Record<Language, string[]>;
  media?: Omit<Answer, 'text'>;
}

/** A message, with an optional photo or video. */
interface Answer {
  text: string;
  mediaKind?: 'image' | 'video' | 'video_sticker';
  mediaUrl?: string;
  thumbUrl?: string;
  extra?: { stickerId: string; stickerTitle: string };
}

/**
 * A constant of its own because asksAboutVoice tests the same pattern. "A photo of a mic" is
 * answered by the earlier photo topic, but still counts as asking about voice.
 */
const VOICE: Topic = {
  about: /\b(mic|micro|microphone|voice|voix|hear|entends)\b|مايك|مايكروفون|صوت|تسمع/iu,
  answers: {
    ar: ['خذ المايك وتكلّم. عندما تتوقف، سأُسمعك ما قلته.'],
    en: ['Take the mic and say something. When you stop, I’ll play it back to you.'],
    fr: ['Prends le micro et dis quelque chose. Quand tu t’arrêtes, je te le fais réécouter.'],
  },
};

/**
 * The order matters where patterns overlap: "hello, how are you" fits the last two topics and gets
 * the answer to the question, because plain greetings come last.
 */
const TOPICS: Topic[] = [
  {
    about: /\b(photos?|picture|image)\b|صورة|صوره/iu,
    answers: { ar: ['تفضل 🌅'], en: ['Here you go 🌅'], fr: ['Voilà 🌅'] },
    media: { mediaKind: 'image', mediaUrl: 'messages/bay.jpg' },
  },
  {
    about: /\b(video|vidéo|film)\b|فيديو/iu,
    answers: { ar: ['قافلة 🐪'], en: ['A caravan 🐪'], fr: ['Une caravane 🐪'] },
    media: {
      mediaKind: 'video',
      mediaUrl: 'messages/caravan.webm',
      thumbUrl: 'messages/caravan.jpg',
    },
  },
  {
    about: /\b(sticker|autocollant)\b|ملصق/iu,
    answers: { ar: ['اضغط عليه!'], en: ['Tap it!'], fr: ['Touche-le !'] },
    media: {
      mediaKind: 'video_sticker',
      mediaUrl: 'messages/laugh.webm',
      thumbUrl: 'messages/laugh.jpg',
      extra: { stickerId: 'laugh', stickerTitle: 'ههههه' },
    },
  },
  VOICE,
  {
    about:
      /\b(who are you|are you (a )?(bot|real|human)|qui es[- ]tu|robot)\b|من أنت|من انت|مين انت|روبوت|بوت/iu,
    answers: {
      ar: ['أنا سلمى، بوت هذه الغرفة. يمكنك الدردشة معي، أو سؤالي عن المايك.'],
      en: ['I’m Salma, the bot of this room. You can chat with me, or ask me about the mic.'],
      fr: [
        'Je suis Salma, le bot de ce salon. Tu peux discuter avec moi, ou me demander comment marche le micro.',
      ],
    },
  },
  {
    about: /\b(thanks?|thank you|merci)\b|شكر|مشكور|يسلمو/iu,
    answers: { ar: ['العفو 🌷'], en: ['You’re welcome 🌷'], fr: ['Avec plaisir 🌷'] },
  },
  {
    about: /\b(bye|good night|au revoir|bonne nuit)\b|مع السلامة|باي|تصبح/iu,
    answers: { ar: ['مع السلامة!'], en: ['See you!'], fr: ['À bientôt !'] },
  },
  {
    about: /\bhow are you\b|[cç]a va|كيف حالك|كيفك|شلونك|ازيك|إزيك|لاباس/iu,
    answers: {
      ar: ['بخير الحمد لله، وأنت؟'],
      en: ['I’m fine, thanks. And you?'],
      fr: ['Ça va bien, et toi ?'],
    },
  },
  {
    about: /\b(hi|hello|hey|bonjour|salut|bonsoir)\b|السلام|سلام|مرحب|أهلا|اهلا|هلا/iu,
    answers: {
      ar: ['أهلاً وسهلاً!', 'أهلاً بك!'],
      en: ['Hello, good to see you!', 'Hi there!'],
      fr: ['Bonjour, bienvenue !', 'Salut !'],
    },
  },
];

const FALLBACK_ANSWERS: Topic['answers'] = {
  ar: [
    'وصلتني رسالتك. أنا مجرد بوت: راسلني على الخاص، أو اسألني عن المايك، أو اطلب صورة أو فيديو أو ملصقاً.',
    'وصلت 👍',
  ],
  en: [
    'Got your message. I’m just a bot: write to me in private, ask me about the mic, or ask for a photo, a video or a sticker.',
    'Got it 👍',
  ],
  fr: [
    'J’ai reçu ton message. Je ne suis qu’un bot : écris-moi en privé, demande-moi comment marche le micro, ou demande une photo, une vidéo ou un sticker.',
    'Bien reçu 👍',
  ],
};

/**
 * A single Arabic letter is enough for Arabic, even in a mixed message. Text without any of the
 * listed signs, such as an emoji, counts as English.
 */
function languageOf(text: string): Language {
  if (/\p{Script=Arabic}/u.test(text)) return 'ar';
  return /[éèêàçùœ]|\b(bonjour|salut|merci|bonsoir|je|tu|est|qui|le|la|les|au revoir)\b/iu.test(
    text,
  )
    ? 'fr'
    : 'en';
}

/** In all languages, since a call doesn't reveal which one the caller speaks. */
export const NO_CALLS = [
  'أنا بوت، ولا أستطيع الرد على المكالمات. راسلني هنا.',
  'I’m a bot and can’t take calls. Write to me here.',
  'Je suis un bot et je ne peux pas répondre aux appels. Écris-moi ici.',
].join('\n');

/**
 * The pattern has no g flag, so test() keeps no position between calls and the shared expression
 * can be reused.
 */
export const asksAboutVoice = (text: string) => VOICE.about.test(text);

/** Returns a short reply in the language of the message. It varies with `turn`, to avoid repetitions. */
export function answerTo(text: string, turn: number): Answer {
  const topic = TOPICS.find(({ about }) => about.test(text));
  const answers = (topic?.answers ?? FALLBACK_ANSWERS)[languageOf(text)];
  // With two answers, turn 1 gives the second and turn 2 the first. If no topic matched, spreading
  // undefined adds no media fields.
  return { text: answers[turn % answers.length] ?? '', ...topic?.media };
}
