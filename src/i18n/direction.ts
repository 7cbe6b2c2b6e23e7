import { withoutIsolated } from '../text/isolated';
import { translations } from './translations';

type TextDirection = 'rtl' | 'ltr';

const ARABIC_LETTERS = /(?=\p{L})[\u0600-\u06ff\u0750-\u077f\u08a0-\u08ff]/gu;
const LATIN_LETTERS = /[A-Za-z]/g;
const LINKS = /https?:\/\/\S+/g;

/** Which way the interface and single texts run. */
export const direction = {
  get isRtl(): boolean {
    return translations.language === 'ar';
  },

  get current(): TextDirection {
    return direction.isRtl ? 'rtl' : 'ltr';
  },

  /**
   * A line runs the way of most of its letters, wherever names and links in it come from; a text
   * without letters has no say.
   */
  forText(text: string, fallback?: TextDirection): TextDirection {
    const sentence = withoutIsolated(text).replace(LINKS, '');
    return ofMostLetters(sentence) ?? ofMostLetters(text) ?? fallback ?? direction.current;
  },
};

/** Names come in Arabic and in English: the one in the reader's script, or the other where there is only that. */
export function inReadersScript(arabic: string, latin: string): string {
  return direction.isRtl ? arabic || latin : latin || arabic;
}

function ofMostLetters(text: string): TextDirection | undefined {
  const arabic = text.match(ARABIC_LETTERS)?.length ?? 0;
  const latin = text.match(LATIN_LETTERS)?.length ?? 0;
  if (arabic + latin === 0) return undefined;
  return arabic >= latin ? 'rtl' : 'ltr';
}
