import { expect, test } from 'vitest';
import { refusalText } from './refusal_text';

test.each([
  ['ar', 'أنت مكتوم في هذه الغرفة'],
  ['ar_EG', 'أنت مكتوم في هذه الغرفة'],
  ['fr', 'Vous n’avez pas la parole dans ce salon'],
  ['fr-CA', 'Vous n’avez pas la parole dans ce salon'],
  ['de', 'You are muted in this room'],
  ['', 'You are muted in this room'],
])('a client with the locale "%s" receives the error message "%s"', (locale, words) => {
  expect(refusalText('MUTED', locale)).toBe(words);
});
