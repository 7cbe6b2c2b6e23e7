import { type TranslationKey, tr } from '../i18n/translations';
import { wordsOf } from '../text/lenient';

/** What programs tell one another in place of words. */
const CODE = /^(\w+_\w+|[A-Z]{3,})$/;

const WORDS: readonly (readonly [codes: RegExp, words: TranslationKey])[] = [
  [/LOW_BALANCE|(NOT_ENOUGH|INSUFFICIENT)_COINS/, 'service_insufficient_coins'],
  [/^(BAD|INVALID)_|_(MISSING|EMPTY|INVALID|REQUIRED)$/, 'invalid_input'],
  [/FORBIDDEN|NOT_ALLOWED|PERMISSION/, 'room_permission_denied'],
  [/NOT_FOUND|EXPIRED|NOT_ACTIVE/, 'refused_gone'],
  [/RATE_LIMIT|TOO_MANY_(REQUESTS|TRIES)|SLOW_DOWN/, 'refused_too_fast'],
  [/TAKEN|EXISTS|FULL|BUSY|TOO_MANY/, 'refused_taken'],
];

/**
 * Why a server has refused something: the first sentence among what it told, else the app's words for
 * its code.
 */
export function refusalReason(...told: readonly unknown[]): string {
  const texts = told.map(wordsOf).filter((text) => text !== '');
  const sentence = texts.find((text) => !CODE.test(text));
  if (sentence) return sentence;
  const code = texts.join(' ').toUpperCase();
  return tr(WORDS.find(([codes]) => codes.test(code))?.[1] ?? 'refused');
}
