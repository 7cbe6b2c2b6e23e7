import { observable, runInAction } from 'mobx';
import { isolated } from '../text/isolated';
import { en, type TranslationKey } from './en';

export type { TranslationKey };
export type LanguageCode = 'ar' | 'en' | 'fr';

type Texts = Readonly<Partial<Record<string, string>>>;
type Values = Readonly<Record<string, string | number>>;

/** English is always there, since it stands in for what another language lacks. */
const load: Record<LanguageCode, () => Promise<Texts>> = {
  ar: async () => (await import('./ar')).ar,
  en: async () => en,
  fr: async () => (await import('./fr')).fr,
};

const current = observable.box<{ language: LanguageCode; texts: Texts }>(
  { language: 'en', texts: en },
  { deep: false },
);
let lastRequest = 0;
let shownRequest = 0;

export const translations = {
  get language(): LanguageCode {
    return current.get().language;
  },

  /** Switches once the language's texts are loaded; if they cannot be, nothing changes and the promise rejects. */
  async use(language: LanguageCode): Promise<void> {
    const request = ++lastRequest;
    const texts = await load[language]();
    // A slow file must not undo a choice made after it was asked for.
    if (request < shownRequest) return;
    shownRequest = request;
    runInAction(() => current.set({ language, texts }));
  },
};

/**
 * The text of a key in the current language, with its "@name" placeholders filled. Texts put into it
 * keep their own direction. All that the app itself says is such a text, the lines of a room too;
 * what a server sends is shown as it came.
 */
export function tr(key: TranslationKey, values?: Values): string {
  return translate(key, values);
}

/** As `tr`, for a key that arrives at run time; an unknown key is its own text. */
export function translate(key: string, values: Values = {}): string {
  const text = lookUp(current.get().texts, key) ?? lookUp(en, key) ?? key;
  return text.replace(/@(\w+)/g, (placeholder, name) => {
    const value = Object.hasOwn(values, name) ? values[name] : undefined;
    return typeof value === 'string' ? isolated(value) : String(value ?? placeholder);
  });
}

/** Keys can come from a server, so "constructor" must not find what every object inherits. */
function lookUp(texts: Texts, key: string): string | undefined {
  return Object.hasOwn(texts, key) ? texts[key] : undefined;
}

/** The one of three texts, written out where they are needed, that is in the current language. */
export function spelledOut(texts: Readonly<Record<LanguageCode, string>>): string {
  return texts[translations.language];
}
