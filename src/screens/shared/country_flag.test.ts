/*
 * Checks how a country is found from the names and codes that servers send, and which name and
 * flag are shown for it.
 */
import { expect, test } from 'vitest';
import { translations } from '../../i18n/translations';
import { countryName, emojiFlag, findCountryCode } from './country_flag';

test.each([
  ['', 'Anything', 'tr', 'TR'],
  ['الإمارات', '', '', 'AE'],
  ['الجزائر', '', '', 'DZ'],
  ['المغرب العربي', 'Maghreb', '4', 'MA'],
  ['', 'United  States', '', 'US'],
  ['', 'Oman Lions', '', 'OM'],
  ['', 'Romance', '', undefined],
  ['', '', '', undefined],
])(
  'finds the country of a network with the names "%s" and "%s" and the image "%s"',
  (nameAr, nameEn, image, code) => {
    // An image with exactly two letters wins over the names, so `tr` gives TR; `4` has no letters,
    // so the names decide.
    expect(findCountryCode(nameAr, nameEn, image)).toBe(code);
  },
);

test.each([
  ['ar', 'سوريا', ['SY', 'سوريا', 'Syria']],
  ['en', 'Syria', ['SY', 'سوريا', 'Syria']],
  ['en', 'Egypt', ['', 'مصر']],
  ['en', 'Egypt', ['EG', 'مصر']],
  ['fr', 'Allemagne', ['DE', 'ألمانيا', 'Germany']],
  ['ar', 'فلسطين', ['PS', 'فلسطين']],
  ['fr', 'Atlantis', ['XYZ', '', 'Atlantis']],
  ['en', '', ['', '']],
] as const)(
  'in the language %s, the country name "%s" is shown for %j',
  async (language, shown, [code, ...names]) => {
    // `countryName` reads the shared language, so the switch must finish first.
    await translations.use(language);
    expect(countryName(code, ...names)).toBe(shown);
  },
);

test('turns a country code into a flag emoji', () => {
  // `A` is 65, and 65 + 127,397 is U+1F1E6, the regional indicator A.
  expect(emojiFlag('AE')).toBe('🇦🇪');
});
