import { untracked } from 'mobx';
import { model } from '../model/model';
import { asNickname } from '../model/nicknames';
import { withoutBidiIsolates } from '../text/bidi';
import { GROUPED_NUMBER } from '../text/grouped_numbers';
import { type LanguageCode, translations } from './translations';

type TextDirection = 'rtl' | 'ltr';

interface Script {
  readonly dir: TextDirection;
  readonly lang: LanguageCode | undefined;
}

const LINK = /https?:\/\/\S+/g;
const MAX_NAME_LENGTH = 40;
const LETTER = /[A-Za-z]|(?=\p{L})[\u0600-\u06ff\u0750-\u077f\u08a0-\u08ff]/u;

/** Which way the interface and single texts run. */
export const direction = {
  get isRtl(): boolean {
    return translations.language === 'ar';
  },

  get current(): TextDirection {
    return direction.isRtl ? 'rtl' : 'ltr';
  },

  /**
   * As a field's attribute: the browser lets lines of different ways run their own. A number that is typed in
   * groups stays in order, but Arabic digits, which only the drawn line can keep so.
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
 * What the element of a text says of its letters: which way it runs, and in which language it is read out. A line runs
 * the way in which it begins, names and links in it aside; a text without letters has no say.
 */
export function dirAndLang(text: string, fallback = direction.current): Script {
  const dir = directionOf(text);
  // Nobody knows in which language Latin letters are written: the reader's, if it has them.
  const latinLanguage = direction.isRtl ? 'en' : translations.language;
  return { dir: dir ?? fallback, lang: dir && (dir === 'rtl' ? 'ar' : latinLanguage) };
}

/** Names come in Arabic and in English: the one in the reader's script, or the other where there is only that. */
export function inReadersScript(arabic: string, latin: string): string {
  return direction.isRtl ? arabic || latin : latin || arabic;
}

function directionOf(text: string): TextDirection | undefined {
  const sentence = withoutLeadingName(withoutBidiIsolates(text).replace(LINK, ''));
  const letter = LETTER.exec(sentence) ?? LETTER.exec(text);
  return letter ? (/[A-Za-z]/.test(letter[0]) ? 'ltr' : 'rtl') : undefined;
}

function directionOfNumber(text: string): TextDirection | undefined {
  return /\d/.test(text) && GROUPED_NUMBER.test(text) ? 'ltr' : undefined;
}

/** Who speaks to somebody often begins with their name. It stays one when they have left. */
function withoutLeadingName(text: string): string {
  const starts = [...text.slice(0, MAX_NAME_LENGTH).matchAll(/[\s,،]/g)].map(({ index }) =>
    text.slice(0, index),
  );
  const { members } = untracked(() => model.room);
  const name = starts.findLast(
    (start) => start.trim() && members.findMet(asNickname(start.replace('@', ''))),
  );
  return text.slice(name?.length ?? 0);
}
