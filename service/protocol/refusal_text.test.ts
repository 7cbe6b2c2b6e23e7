/*
 * Checks that a message follows the language of the locale, ignores a region after `_` or `-`, and
 * is English for an unsupported or empty locale.
 */
import { expect, test } from 'vitest';
import { refusalText } from './refusal_text';

test.each([
  ['ar', 'أنت مكتوم في هذه الغرفة'],
  ['ar_EG', 'أنت مكتوم في هذه الغرفة'],
  ['fr', 'Vous ne pouvez ni écrire ni parler dans ce salon pour le moment'],
  ['fr-CA', 'Vous ne pouvez ni écrire ni parler dans ce salon pour le moment'],
  ['de', 'You are muted in this room'],
  ['', 'You are muted in this room'],
])('a client with the locale "%s" receives the error message "%s"', (locale, words) => {
  expect(refusalText('MUTED', locale)).toBe(words);
});
