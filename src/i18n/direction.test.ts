import { expect, test } from 'vitest';
import { AppDirection } from './direction';
import { translations } from './translations';

test('The interface runs from right to left in Arabic only', async () => {
  const directions = [];
  for (const language of ['ar', 'fr', 'en'] as const) {
    await translations.use(language);
    directions.push(AppDirection.current);
  }
  expect(directions).toEqual(['rtl', 'ltr', 'ltr']);
});

test('A text runs as its letters do, and as the interface does without any', async () => {
  await translations.use('ar');
  expect(AppDirection.forText('Sara سارة and many Latin words')).toBe('rtl');
  expect(AppDirection.forText('Sara 123')).toBe('ltr');
  expect(AppDirection.forText(' 123 é ')).toBe('rtl');
  expect(AppDirection.forText('', 'ltr')).toBe('ltr');
});
