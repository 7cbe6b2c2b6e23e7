import { expect, test } from 'vitest';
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

test('A text runs as its letters do, and as the interface does without any', async () => {
  await translations.use('ar');
  expect(direction.forText('Sara سارة and many Latin words')).toBe('rtl');
  expect(direction.forText('Sara 123')).toBe('ltr');
  expect(direction.forText(' 123 é ')).toBe('rtl');
  expect(direction.forText('', 'ltr')).toBe('ltr');
});
