/*
 * Checks that the Arabic, English and French lists of smile names match the smile ids, and that
 * `smileName` follows the current language. A name is stored at its id minus one, so the tests
 * depend on positions as well as words.
 */
import { autorun } from 'mobx';
import { expect, it, vi } from 'vitest';
import { isSmile, splitSmiles } from '../../text/smiles';
import { translations } from '../translations';
import { ar } from './ar';
import { en } from './en';
import { fr } from './fr';
import { smileName } from './smile_names';

it.each([
  ['English', en],
  ['Arabic', ar],
  ['French', fr],
])('%s has a different name for every smile', (_, names) => {
  expect(isSmile(names.length) && !isSmile(names.length + 1)).toBe(true);
  expect(names.filter((name) => name.trim() === '')).toEqual([]);
  expect(names.filter((name, index) => names.indexOf(name) !== index)).toEqual([]);
});

it.each([
  ['♥', 'red heart', 'قلب أحمر', 'cœur rouge'],
  [':((', 'sobbing', 'بكاء شديد', 'gros sanglots'],
  [':)', 'smile', 'ابتسامة', 'sourire'],
  [':4u', 'rose', 'وردة', 'rose'],
  [':$', 'blushing', 'خجل', 'visage qui rougit'],
])('the smile typed as %s has the right name in every language', (typed, ...expected) => {
  const [smile] = splitSmiles(typed);
  // Id 0 leads to index -1, so typed text that isn't recognized as a smile yields undefined and
  // fails the comparison.
  const id = typeof smile === 'object' ? smile.smile : 0;
  expect([en, ar, fr].map((names) => names[id - 1])).toEqual(expected);
});

it('updates the displayed name of a smile when the names are loaded, and when the language changes', async () => {
  const shown: string[] = [];
  const stop = autorun(() => shown.push(smileName(193)));
  expect(shown).toEqual(['']);
  await vi.waitFor(() => expect(shown.at(-1)).toBe('smile'));
  await translations.use('ar');
  // `use` waits for the app's texts, not for the smile names, so these arrive later.
  await vi.waitFor(() => expect(shown.at(-1)).toBe('ابتسامة'));
  stop();
});
