import { observable, runInAction } from 'mobx';
import { type LanguageCode, translations } from '../translations';

type Names = readonly string[];

/** The names are in separate files, which are loaded only once a smile is displayed. */
const loaders: Record<LanguageCode, () => Promise<Names>> = {
  ar: async () => (await import('./ar')).ar,
  en: async () => (await import('./en')).en,
  fr: async () => (await import('./fr')).fr,
};

const loaded = observable.map<LanguageCode, Names>({}, { deep: false });
const loading = new Set<LanguageCode>();

/** The name of a smile for screen readers, in the current language; "" until the names are loaded. */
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
    // The names failed to load. The next smile that is rendered tries again.
  } finally {
    loading.delete(language);
  }
}
