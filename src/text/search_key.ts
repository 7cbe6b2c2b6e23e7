import { toLatinDigits } from './digits';

/** Accents, vowel marks and invisible characters, and also hamza and the elongation character. */
const OFTEN_OMITTED_MARKS = /[\p{M}\p{Cf}ءـ]/gu;

/** Letters that people use for one another, out of habit or because their keyboard lacks one. */
const EQUIVALENT_LETTERS: Readonly<Record<string, string>> = {
  ٱ: 'ا',
  ة: 'ه',
  ى: 'ي',
  ی: 'ي',
  ک: 'ك',
  ڪ: 'ك',
};

/**
 * Normalizes text for searching; applies to both the search text and the searched text. People
 * spell the same word in different ways, and write names in letters that only look like ordinary
 * ones.
 */
export function searchKey(text: string): string {
  // Separates letters from their marks, including hamza from alif, waw and ya.
  const letters = text.normalize('NFKD').replace(OFTEN_OMITTED_MARKS, '').toLowerCase();
  return toLatinDigits(letters)
    .replace(/[ٱةىیکڪ]/g, (letter) => EQUIVALENT_LETTERS[letter]!)
    .replace(/ {2,}/g, ' ')
    .trim();
}
