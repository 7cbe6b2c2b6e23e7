export type LanguageCode = 'ar' | 'en' | 'fr';

/** A text, or its plural forms: `other`, and those that differ from it in this language. */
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

/** Loads all texts of the app in one language. */
export function loadTexts(language: LanguageCode): Promise<Texts> {
  return loaders[language]();
}

/** Loads the texts that no screen uses, for keys sent by a server. */
export function loadSpareTexts(language: LanguageCode): Promise<Texts> {
  return spareLoaders[language]();
}
