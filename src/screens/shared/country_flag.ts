import { computed } from 'mobx';
import { dirAndLang, direction } from '../../i18n/direction';
import { translations } from '../../i18n/translations';
import { searchKey } from '../../text/search_key';

/** Country codes by the Arabic names that servers use, for networks and for people's countries. */
const ARABIC_NAMES: Readonly<Record<string, string>> = {
  سوريا: 'SY',
  سوريه: 'SY',
  السعوديه: 'SA',
  مصر: 'EG',
  الامارات: 'AE',
  العراق: 'IQ',
  الاردن: 'JO',
  لبنان: 'LB',
  تركيا: 'TR',
  المغرب: 'MA',
  الجزائر: 'DZ',
  تونس: 'TN',
  فرنسا: 'FR',
  المانيا: 'DE',
  بريطانيا: 'GB',
  انجلترا: 'GB',
  امريكا: 'US',
  'الولايات المتحده': 'US',
  فلسطين: 'PS',
  قطر: 'QA',
  الكويت: 'KW',
  عمان: 'OM',
  البحرين: 'BH',
  ليبيا: 'LY',
};

const ENGLISH_NAMES: Readonly<Record<string, string>> = {
  syria: 'SY',
  'saudi arabia': 'SA',
  egypt: 'EG',
  uae: 'AE',
  'united arab emirates': 'AE',
  iraq: 'IQ',
  jordan: 'JO',
  lebanon: 'LB',
  turkey: 'TR',
  morocco: 'MA',
  algeria: 'DZ',
  tunisia: 'TN',
  france: 'FR',
  germany: 'DE',
  uk: 'GB',
  'united kingdom': 'GB',
  england: 'GB',
  usa: 'US',
  'united states': 'US',
  palestine: 'PS',
  qatar: 'QA',
  kuwait: 'KW',
  oman: 'OM',
  bahrain: 'BH',
  libya: 'LY',
};

/** Names are compared by search key, since the same name is often spelled in several ways. */
const CODES_BY_SEARCH_KEY = Object.entries({ ...ARABIC_NAMES, ...ENGLISH_NAMES }).map(
  ([name, code]) => [searchKey(name), code] as const,
);

/**
 * The country code of a network or a person. Taken from `image` if that contains just a code, and
 * otherwise found by name.
 */
export function findCountryCode(nameAr: string, nameEn: string, image: string): string | undefined {
  const letters = image.replace(/[^a-z]/gi, '').toUpperCase();
  if (letters.length === 2) return letters;
  const givenNames = [nameAr, nameEn].map(searchKey).filter(Boolean);
  return CODES_BY_SEARCH_KEY.find(([country]) =>
    givenNames.some((name) => matchesWholeWords(country, name)),
  )?.[1];
}

/** Whether one string contains the other as whole words: a network called "Romance" isn't in Oman. */
function matchesWholeWords(a: string, b: string): boolean {
  return ` ${a} `.includes(` ${b} `) || ` ${b} `.includes(` ${a} `);
}

/** Cached, because creating an `Intl.DisplayNames` for each entry would slow down a long list of visitors. */
const localizedNames = computed(
  () => new Intl.DisplayNames(translations.language, { type: 'region', fallback: 'none' }),
  { keepAlive: true },
);

/**
 * The country name to show: the server's if it is in the script of the user's language, otherwise
 * the browser's.
 */
export function countryName(code: string, ...serverNames: readonly string[]): string {
  const givenNames = serverNames.filter(Boolean);
  const readableName = givenNames.find((name) => dirAndLang(name).dir === direction.current);
  // Servers send country names in Arabic and English only.
  if (readableName && translations.language !== 'fr') return readableName;
  const [nameAr = '', nameEn = ''] = givenNames;
  const countryCode = findCountryCode(nameAr, nameEn, code);
  return (
    (countryCode && localizedNames.get().of(countryCode)) || readableName || givenNames[0] || ''
  );
}

/** The flag emoji of a two-letter country code. */
export function emojiFlag(code: string): string {
  return String.fromCodePoint(...[...code].map((letter) => letter.charCodeAt(0) + 127_397));
}
