import { withLatinDigits } from './digits';

/** Accents, vowel signs and marks that nobody sees. Most people leave hamza out, too. */
const OFTEN_OMITTED_MARKS = /[\p{M}\p{Cf}ءـ]/gu;

/** Letters that stand for each other, be it out of habit or because another keyboard has them. */
const EQUIVALENT_LETTERS: Readonly<Record<string, string>> = {
  ٱ: 'ا',
  ة: 'ه',
  ى: 'ي',
  ی: 'ي',
  ک: 'ك',
  ڪ: 'ك',
};

/**
 * A text as searches compare it: the one that is looked for, and all that are looked through. People
 * write the same word in many ways, and their names in letters that only look like letters.
 */
export function searchKey(text: string): string {
  // Letters come apart from their marks: hamza from alif, waw and ya, too.
  const letters = text.normalize('NFKD').replace(OFTEN_OMITTED_MARKS, '').toLowerCase();
  return withLatinDigits(letters)
    .replace(/[ٱةىیکڪ]/g, (letter) => EQUIVALENT_LETTERS[letter]!)
    .replace(/ {2,}/g, ' ')
    .trim();
}
