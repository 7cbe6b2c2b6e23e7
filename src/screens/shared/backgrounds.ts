import { messagePictureSources } from './media_sources';

const FOLDER = '/assets/images/file_back';
const PRESET_COUNT = 38;

/** The keys that the server stores for the app's built-in background pictures. */
export const backgroundPresets: readonly string[] = Array.from(
  { length: PRESET_COUNT },
  (_, index) => String(index + 1),
);

/**
 * The URLs of the background picture that a member has chosen. `background` is the key of a preset,
 * a path or a URL.
 */
export function backgroundSources(background: string): readonly string[] {
  const key = background.trim();
  const legacyPreset = /^back0([1-3])$/.exec(key);
  if (legacyPreset) return [`${FOLDER}/back0${Number(legacyPreset[1]) - 1}.png`];
  if (backgroundPresets.includes(key)) return [`${FOLDER}/bk${key}.png`];
  return messagePictureSources(key);
}
