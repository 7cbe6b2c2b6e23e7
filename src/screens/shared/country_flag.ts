import { computed } from 'mobx';
import { dirAndLang, direction } from '../../i18n/direction';
import { translations } from '../../i18n/translations';
import { searchKey } from '../../text/search_key';

/** Countries by the names that networks give them. */
const ARABIC: Readonly<Record<string, string>> = {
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

const ENGLISH: Readonly<Record<string, string>> = {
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

/** Compared as searches do: most people write the same name in many ways. */
const COUNTRIES = Object.entries({ ...ARABIC, ...ENGLISH }).map(
  ([name, code]) => [searchKey(name), code] as const,
);

/** The two letters of a network's country: its image may be just them, else its names tell. */
export function findCountryCode(nameAr: string, nameEn: string, image: string): string | undefined {
  const letters = image.replace(/[^a-z]/gi, '').toUpperCase();
  if (letters.length === 2) return letters;
  const names = [nameAr, nameEn].map(searchKey).filter(Boolean);
  return COUNTRIES.find(([country]) => names.some((name) => shareWords(country, name)))?.[1];
}

/** Whole words only: a network called Romance is not in Oman. */
function shareWords(a: string, b: string): boolean {
  return ` ${a} `.includes(` ${b} `) || ` ${b} `.includes(` ${a} `);
}

/** Making them takes longer than a list of many visitors can wait. */
const phoneNames = computed(
  () => new Intl.DisplayNames(translations.language, { type: 'region', fallback: 'none' }),
  { keepAlive: true },
);

/** A country as its reader calls it: by a name that the server told, else by the phone's own. */
export function countryName(code: string, ...told: readonly string[]): string {
  const names = told.filter(Boolean);
  const readable = names.find((name) => dirAndLang(name).dir === direction.current);
  // Servers name countries in Arabic and in English.
  if (readable && translations.language !== 'fr') return readable;
  const [nameAr = '', nameEn = ''] = names;
  const region = findCountryCode(nameAr, nameEn, code);
  return (region && phoneNames.get().of(region)) || readable || names[0] || '';
}

/** The flag that phones draw for two letters. */
export function emojiFlag(code: string): string {
  return String.fromCodePoint(...[...code].map((letter) => letter.charCodeAt(0) + 127_397));
}
