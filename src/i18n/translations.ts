import { observable, runInAction } from 'mobx';
import { isolated } from '../text/isolated';
import type { TranslationKey } from './en';
import { type LanguageCode, loadSpareTexts, loadTexts, type Texts } from './texts';

export type { LanguageCode, TranslationKey };

type Values = Readonly<Record<string, string | number>>;

const current = observable.box<{ language: LanguageCode; texts: Texts }>(
  { language: 'en', texts: {} },
  { deep: false },
);
/** Texts that no screen uses; null until a server names one of them. */
const spare = observable.box<Texts | null>(null, { deep: false });
let lastRequest = 0;
let shownRequest = 0;

export const translations = {
  get language(): LanguageCode {
    return current.get().language;
  },

  /** Switches once the language's texts are loaded; if they cannot be, nothing changes and the promise rejects. */
  async use(language: LanguageCode): Promise<void> {
    const request = ++lastRequest;
    const texts = await loadTexts(language);
    // A slow file must not undo a choice made after it was asked for.
    if (request < shownRequest) return;
    shownRequest = request;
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
 * keep their own direction. All that the app itself says is such a text, the lines of a room too;
 * what a server sends is shown as it came.
 */
export function tr(key: TranslationKey, values?: Values): string {
  return filled(lookUp(current.get().texts, key) ?? key, values);
}

/**
 * As `tr`, for a key that arrives at run time. An unknown one is its own text, until the spare texts
 * have come.
 */
export function translate(key: string): string {
  const text = lookUp(current.get().texts, key) ?? lookUp(spare.get() ?? {}, key);
  if (text === undefined && !spare.get()) void loadSpare();
  return text ?? key;
}

function filled(text: string, values: Values = {}): string {
  return text.replace(/@(\w+)/g, (placeholder, name) => {
    const value = Object.hasOwn(values, name) ? values[name] : undefined;
    return typeof value === 'string' ? isolated(value) : String(value ?? placeholder);
  });
}

/** Keys can come from a server, so "constructor" must not find what every object inherits. */
function lookUp(texts: Texts, key: string): string | undefined {
  return Object.hasOwn(texts, key) ? texts[key] : undefined;
}
