import { observable, runInAction } from 'mobx';
import { type LanguageCode, translations } from '../translations';

type Names = readonly string[];

/** Separate files, so that nothing waits for them before the first smile is rendered. */
const loaders: Record<LanguageCode, () => Promise<Names>> = {
  ar: async () => (await import('./ar')).ar,
  en: async () => (await import('./en')).en,
  fr: async () => (await import('./fr')).fr,
};

const loaded = observable.map<LanguageCode, Names>({}, { deep: false });
const loading = new Set<LanguageCode>();

/** What a screen reader says for a smile, in the current language; "" until the names are loaded. */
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
    // The connection is lost; the next smile that is rendered tries again.
  } finally {
    loading.delete(language);
  }
}
