import { toLatinDigits } from './digits';

/**
 * Characters that people often omit: accents, vowel marks, hamza, invisible characters, and the
 * character that elongates Arabic words.
 */
const OFTEN_OMITTED_MARKS = /[\p{M}\p{Cf}ءـ]/gu;

/** Arabic letters that people use interchangeably, out of habit or because their keyboard lacks one of them. */
const EQUIVALENT_LETTERS: Readonly<Record<string, string>> = {
  ٱ: 'ا',
  ة: 'ه',
  ى: 'ي',
  ی: 'ي',
  ک: 'ك',
  ڪ: 'ك',
};

/**
 * Normalizes text for searching. Use it for both the search term and the searched text. People
 * spell the same word in different ways, and write names with characters that only look like
 * ordinary letters.
 */
export function searchKey(text: string): string {
  // Separates letters from their marks, including hamza from alif, waw and ya.
  const letters = text.normalize('NFKD').replace(OFTEN_OMITTED_MARKS, '').toLowerCase();
  return toLatinDigits(letters)
    .replace(/[ٱةىیکڪ]/g, (letter) => EQUIVALENT_LETTERS[letter]!)
    .replace(/ {2,}/g, ' ')
    .trim();
}
