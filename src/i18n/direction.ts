import { translations } from './translations';

type TextDirection = 'rtl' | 'ltr';

const ARABIC_LETTER = /[\u0600-\u06ff\u0750-\u077f\u08a0-\u08ff]/;
const LATIN_LETTER = /[A-Za-z]/;

/** Which way the interface and single texts run. */
export const direction = {
  get isRtl(): boolean {
    return translations.language === 'ar';
  },

  get current(): TextDirection {
    return direction.isRtl ? 'rtl' : 'ltr';
  },

  /** One Arabic letter outweighs any number of Latin ones; a text without either has no say. */
  forText(text: string, fallback?: TextDirection): TextDirection {
    if (ARABIC_LETTER.test(text)) return 'rtl';
    if (LATIN_LETTER.test(text)) return 'ltr';
    return fallback ?? direction.current;
  },
};
