import { pictureSources } from './media_sources';

const FOLDER = '/assets/images/file_back';
const PRESET_COUNT = 38;

/** The app's own pictures that people can choose from, by the keys that the service stores. */
export const backgroundPresets: readonly string[] = Array.from(
  { length: PRESET_COUNT },
  (_, index) => String(index + 1),
);

/** Where the picture behind a name is: that of a preset's key, of its path, or of an address. */
export function backgroundSources(background: string): readonly string[] {
  const key = background.trim();
  const legacyPreset = /^back0([1-3])$/.exec(key);
  if (legacyPreset) return [`${FOLDER}/back0${Number(legacyPreset[1]) - 1}.png`];
  if (backgroundPresets.includes(key)) return [`${FOLDER}/bk${key}.png`];
  return pictureSources(key);
}
