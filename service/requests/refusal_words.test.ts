/*
 * Looks up the text for MUTED under several locales, including tags with a region, a language
 * without its own wording and an empty locale.
 */
import { expect, test } from 'vitest';
import { refusalWords } from './refusal_words';

test.each([
  ['ar', 'أنت مكتوم في هذه الغرفة'],
  ['ar_EG', 'أنت مكتوم في هذه الغرفة'],
  ['fr', 'Vous n’avez pas la parole dans ce salon'],
  ['fr-CA', 'Vous n’avez pas la parole dans ce salon'],
  ['de', 'You are muted in this room'],
  ['', 'You are muted in this room'],
])('a client in "%s" reads "%s"', (locale, words) => {
  expect(refusalWords('MUTED', locale)).toBe(words);
});
