import { expect, test } from 'vitest';
import { emojiFlag, findCountryCode } from './country_flag';

test.each([
  ['', 'Anything', 'tr', 'TR'],
  ['الإمارات', '', '', 'AE'],
  ['الجزائر', '', '', 'DZ'],
  ['المغرب العربي', 'Maghreb', '4', 'MA'],
  ['', 'United  States', '', 'US'],
  ['', 'Oman Lions', '', 'OM'],
  ['', 'Romance', '', undefined],
  ['', '', '', undefined],
])('finds the country of %s %s %s', (nameAr, nameEn, image, code) => {
  expect(findCountryCode(nameAr, nameEn, image)).toBe(code);
});

test('draws a flag', () => {
  expect(emojiFlag('AE')).toBe('🇦🇪');
});
