export type LanguageCode = 'ar' | 'en' | 'fr';

/** A text, or its plural forms: those that differ in its language, and `other` for the rest. */
export type Text =
  string | (Readonly<Partial<Record<Intl.LDMLPluralRule, string>>> & { readonly other: string });

/** Texts by key. */
export type Texts = Readonly<Partial<Record<string, Text>>>;

const loaders: Readonly<Record<LanguageCode, () => Promise<Texts>>> = {
  ar: async () => (await import('./ar')).ar,
  en: async () => (await import('./en')).en,
  fr: async () => (await import('./fr')).fr,
};

const spareLoaders: typeof loaders = {
  ar: async () => (await import('./spare/ar')).ar,
  en: async () => (await import('./spare/en')).en,
  fr: async () => (await import('./spare/fr')).fr,
};

/** All texts of the app in a language. */
export function loadTexts(language: LanguageCode): Promise<Texts> {
  return loaders[language]();
}

/** Texts that no screen uses, for keys that a server sends. */
export function loadSpareTexts(language: LanguageCode): Promise<Texts> {
  return spareLoaders[language]();
}
