import { compareShallow, observable, runInAction } from 'mobx';
import { bidiIsolate } from '../text/bidi';
import { entryOf } from '../text/lenient_json';
import type { en, TranslationKey } from './en';
import { withElisions, withNonBreakingSpaces } from './french_typography';
import { type LanguageCode, loadSpareTexts, loadTexts, type Text, type Texts } from './texts';

export type { LanguageCode, TranslationKey };

type Values = Readonly<Partial<Record<string, string | number>>>;

/** The placeholders of a text, such as "name" in "Hello @name". */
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
/** Texts that no screen uses; null until a server sends the key of such a text. */
const spare = observable.box<Texts | null>(null, { deep: false });
let lastRequest = 0;
let appliedRequest = 0;

export const translations = {
  get language(): LanguageCode {
    return current.get().language;
  },

  /**
   * Switches to a language once its texts are loaded. If they can't be loaded, nothing changes and
   * the promise rejects.
   */
  async use(language: LanguageCode): Promise<void> {
    const request = ++lastRequest;
    const texts = await loadTexts(language);
    // A file that loads slowly must not undo a later choice.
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
 * Returns the text for a key in the current language, with its "@name" placeholders filled in.
 * Inserted texts keep their own direction, and a number selects the plural form. All of the app's
 * own texts come from here, including those of room events in the chat. Texts from a server are
 * displayed as received.
 */
export function tr<Key extends TranslationKey>(
  key: Key,
  values?: Readonly<Partial<Record<Placeholders<Key>, string | number>>>,
): string {
  const text = entryOf(current.get().texts, key) ?? key;
  return fillPlaceholders(formOf(text, values), values);
}

/** Whether the app's screens have a text with this key. */
export function isKey(key: string): key is TranslationKey {
  return Object.hasOwn(current.get().texts, key);
}

/**
 * Like `tr`, but for keys that a server sends. An unknown key is returned unchanged, at least until
 * the spare texts are loaded.
 */
export function translate(key: string): string {
  const text = entryOf(current.get().texts, key) ?? entryOf(spare.get() ?? {}, key);
  if (text === undefined && !spare.get()) void loadSpare();
  return fillPlaceholders(formOf(text ?? key));
}

/** Selects the plural form for the first number among the values. */
function formOf(text: Text, values: Values = {}): string {
  if (typeof text === 'string') return text;
  const count = Object.values(values).find((value) => typeof value === 'number');
  if (count === undefined) return text.other;
  return text[new Intl.PluralRules(translations.language).select(count)] ?? text.other;
}

function fillPlaceholders(text: string, values: Values = {}): string {
  const { language } = translations;
  const template = language === 'fr' ? withNonBreakingSpaces(text) : text;
  const sentence = template.replace(/(#?)@(\w+)/g, (placeholder, sign, name) => {
    const value = entryOf(values, name);
    if (value === undefined) return placeholder;
    // In an Arabic text, the "#" would move to the other side of its number.
    if (sign && language === 'ar') return bidiIsolate(`${sign}${value}`);
    return sign + (typeof value === 'string' ? bidiIsolate(value) : value);
  });
  return language === 'fr' ? withElisions(sentence) : sentence;
}

/** Adds a colon, with a space before it in French. */
export function withColon(label: string): string {
  return translations.language === 'fr' ? `${label}\u00a0:` : `${label}:`;
}
