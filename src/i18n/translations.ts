import { compareShallow, observable, runInAction } from 'mobx';
import { bidiIsolate } from '../text/bidi';
import { entryOf } from '../text/lenient_json';
import type { en, TranslationKey } from './en';
import { elided, unbroken } from './french_typography';
import { type LanguageCode, loadSpareTexts, loadTexts, type Text, type Texts } from './texts';

export type { LanguageCode, TranslationKey };

type Values = Readonly<Partial<Record<string, string | number>>>;

/** What a text leaves to be filled, such as "name" in "Hello @name". */
type Placeholders<Key extends TranslationKey> = PlaceholdersIn<
  (typeof en)[Key] extends infer Text
    ? Text extends { readonly other: infer Other }
      ? Other
      : Text
    : never
>;
type PlaceholdersIn<Text> = Text extends `${string}@${infer Rest}`
  ? LeadingWord<Rest> | PlaceholdersIn<Rest>
  : never;
type LeadingWord<Text> = Text extends `${infer First}${infer Rest}`
  ? First extends Letter
    ? `${First}${LeadingWord<Rest>}`
    : ''
  : '';
type Letter =
  | ('a' | 'b' | 'c' | 'd' | 'e' | 'f' | 'g' | 'h' | 'i' | 'j' | 'k' | 'l' | 'm')
  | ('n' | 'o' | 'p' | 'q' | 'r' | 's' | 't' | 'u' | 'v' | 'w' | 'x' | 'y' | 'z');

const current = observable.box<{ language: LanguageCode; texts: Texts }>(
  { language: 'en', texts: {} },
  { deep: false, equals: compareShallow },
);
/** Texts that no screen uses; null until a server names one of them. */
const spare = observable.box<Texts | null>(null, { deep: false });
let lastRequest = 0;
let appliedRequest = 0;

export const translations = {
  get language(): LanguageCode {
    return current.get().language;
  },

  /** Switches once the language's texts are loaded; if they cannot be, nothing changes and the promise rejects. */
  async use(language: LanguageCode): Promise<void> {
    const request = ++lastRequest;
    const texts = await loadTexts(language);
    // A slow file must not undo a choice made after it was asked for.
    if (request < appliedRequest) return;
    appliedRequest = request;
    runInAction(() => current.set({ language, texts }));
    if (spare.get()) await loadSpare();
  },
};

async function loadSpare(): Promise<void> {
  const texts = await loadSpareTexts(translations.language).catch(() => null);
  runInAction(() => spare.set(texts));
}

/**
 * The text of a key in the current language, with its "@name" placeholders filled. Texts put into it
 * keep their own direction; a number chooses the text's form. All that the app itself says is such a
 * text, the lines of a room too; what a server sends is shown as it came.
 */
export function tr<Key extends TranslationKey>(
  key: Key,
  values?: Readonly<Partial<Record<Placeholders<Key>, string | number>>>,
): string {
  const text = entryOf(current.get().texts, key) ?? key;
  return fillPlaceholders(formOf(text, values), values);
}

/** Whether a screen may use the text of that key. */
export function isKey(key: string): key is TranslationKey {
  return Object.hasOwn(current.get().texts, key);
}

/**
 * As `tr`, for a key that arrives at run time. An unknown one is its own text, until the spare texts
 * have come.
 */
export function translate(key: string): string {
  const text = entryOf(current.get().texts, key) ?? entryOf(spare.get() ?? {}, key);
  if (text === undefined && !spare.get()) void loadSpare();
  return fillPlaceholders(formOf(text ?? key));
}

/** The form of the text for the first number that is put into it. */
function formOf(text: Text, values: Values = {}): string {
  if (typeof text === 'string') return text;
  const count = Object.values(values).find((value) => typeof value === 'number');
  if (count === undefined) return text.other;
  return text[new Intl.PluralRules(translations.language).select(count)] ?? text.other;
}

function fillPlaceholders(text: string, values: Values = {}): string {
  const { language } = translations;
  const template = language === 'fr' ? unbroken(text) : text;
  const sentence = template.replace(/(#?)@(\w+)/g, (placeholder, sign, name) => {
    const value = entryOf(values, name);
    if (value === undefined) return placeholder;
    // Among Arabic letters the sign would change over to the other side of its number.
    if (sign && language === 'ar') return bidiIsolate(`${sign}${value}`);
    return sign + (typeof value === 'string' ? bidiIsolate(value) : value);
  });
  return language === 'fr' ? elided(sentence) : sentence;
}

/** A label before what it is about. */
export function withColon(label: string): string {
  return translations.language === 'fr' ? `${label}\u00a0:` : `${label}:`;
}
