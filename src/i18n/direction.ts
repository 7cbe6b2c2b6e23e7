import { untracked } from 'mobx';
import { model } from '../model/model';
import { asNickname } from '../model/nicknames';
import { removeIsolatedParts } from '../text/bidi';
import { GROUPED_NUMBER } from '../text/grouped_numbers';
import { type LanguageCode, translations } from './translations';

type TextDirection = 'rtl' | 'ltr';

interface Script {
  readonly dir: TextDirection;
  readonly lang: LanguageCode | undefined;
}

const LINK = /https?:\/\/\S+/g;
const MAX_NAME_LENGTH = 40;
/** Limits how many names a message can begin with, because looking for each takes time. */
const MAX_LEADING_NAMES = 5;
const LETTER = /[A-Za-z]|(?=\p{L})[\u0600-\u06ff\u0750-\u077f\u08a0-\u08ff]/u;

/** The text direction of the interface and of text fields. */
export const direction = {
  get isRtl(): boolean {
    return translations.language === 'ar';
  },

  get current(): TextDirection {
    return direction.isRtl ? 'rtl' : 'ltr';
  },

  /**
   * The `dir` attribute for a text field with this content. If its lines have different directions,
   * "auto" lets the browser choose one for each line. Also keeps the groups of phone numbers in
   * order, except for Arabic digits, which can only be kept in order in displayed text.
   */
  forField(text: string): TextDirection | 'auto' {
    const directions = new Set(
      text.split('\n').map((line) => directionOf(line) ?? directionOfNumber(line)),
    );
    directions.delete(undefined);
    const [first = direction.current] = directions;
    return directions.size > 1 ? 'auto' : first;
  },
};

/**
 * The `dir` and `lang` attributes for a text. They depend on its first letter, ignoring names and
 * links. A text without letters gets the `fallback` direction.
 */
export function dirAndLang(text: string, fallback = direction.current): Script {
  const dir = directionOf(text);
  // The language of Latin text is unknown. It is probably the user's own language or, if that is Arabic, English.
  const latinLanguage = direction.isRtl ? 'en' : translations.language;
  return { dir: dir ?? fallback, lang: dir && (dir === 'rtl' ? 'ar' : latinLanguage) };
}

/** Returns the name in the user's script, Arabic or Latin, or the other name if that one is missing. */
export function inUserScript(arabic: string, latin: string): string {
  return direction.isRtl ? arabic || latin : latin || arabic;
}

function directionOf(text: string): TextDirection | undefined {
  const sentence = withoutLeadingNames(removeIsolatedParts(text).replace(LINK, ''));
  const letter = LETTER.exec(sentence) ?? LETTER.exec(text);
  return letter ? (/[A-Za-z]/.test(letter[0]) ? 'ltr' : 'rtl') : undefined;
}

function directionOfNumber(text: string): TextDirection | undefined {
  return /\d/.test(text) && GROUPED_NUMBER.test(text) ? 'ltr' : undefined;
}

/** Removes the names at the start of a message that addresses people, even if they have left the room. */
function withoutLeadingNames(text: string, limit = MAX_LEADING_NAMES): string {
  const starts = [...text.slice(0, MAX_NAME_LENGTH).matchAll(/[\s,،]/g)].map(({ index }) =>
    text.slice(0, index),
  );
  const { members } = untracked(() => model.room);
  const name = starts.findLast(
    (start) => start.trim() && members.findPresentOrPast(asNickname(start.replace('@', ''))),
  );
  if (!name || limit === 0) return text;
  return withoutLeadingNames(text.slice(name.length).replace(/^[\s,،]+/, ''), limit - 1);
}
