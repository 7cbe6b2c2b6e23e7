import { expect, test } from 'vitest';
import { isolated } from '../text/isolated';
import { direction } from './direction';
import { translations } from './translations';

test('The interface runs from right to left in Arabic only', async () => {
  const directions = [];
  for (const language of ['ar', 'fr', 'en'] as const) {
    await translations.use(language);
    directions.push(direction.current);
  }
  expect(directions).toEqual(['rtl', 'ltr', 'ltr']);
});

test.each([
  ['Hello سلمى, how are you today?', 'ltr'],
  ['قالت Sara مرحبا بكم', 'rtl'],
  ['salam سلامة!', 'rtl'],
  ['عبد الرحمن joined', 'rtl'],
  [`${isolated('عبد الرحمن الدوسري')} was muted`, 'ltr'],
  ['شاهد https://example.com/a/long/address', 'rtl'],
  ['https://example.com/', 'ltr'],
  [' 123 é ', 'rtl'],
])('"%s" runs the way of most of its letters: %s', async (text, expected) => {
  await translations.use('ar');
  expect(direction.forText(text)).toBe(expected);
});
