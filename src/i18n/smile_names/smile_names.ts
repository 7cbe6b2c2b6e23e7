import { observable, runInAction } from 'mobx';
import { type LanguageCode, translations } from '../translations';

type Names = readonly string[];

/** Files of their own, so that nobody waits for them before the first smile is drawn. */
const loaders: Record<LanguageCode, () => Promise<Names>> = {
  ar: async () => (await import('./ar')).ar,
  en: async () => (await import('./en')).en,
  fr: async () => (await import('./fr')).fr,
};

const loaded = observable.map<LanguageCode, Names>({}, { deep: false });
const loading = new Set<LanguageCode>();

/** What a screen reader says for a smile, in the current language; empty until the names have come. */
export function smileName(id: number): string {
  const { language } = translations;
  const names = loaded.get(language);
  if (!names) void loadNames(language);
  return names?.[id - 1] ?? '';
}

async function loadNames(language: LanguageCode): Promise<void> {
  if (loading.has(language)) return;
  loading.add(language);
  try {
    const names = await loaders[language]();
    runInAction(() => loaded.set(language, names));
  } catch {
    // The connection is away; a smile drawn later asks again.
  } finally {
    loading.delete(language);
  }
}
