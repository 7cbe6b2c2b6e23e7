import type { LanguageCode } from '../i18n/texts';
import { DEFAULT_AREA } from '../platform/device_storage';
import { platform } from '../platform/platform';

export const SETTINGS_AREA = 'general_settings_box';
export const PROMPT_SEEN = 'locale_prompt_seen';

const CACHE_KEY = 'language';

/**
 * The last chosen language. Read from a cache that is available immediately, because opening a
 * storage area can take a long time.
 */
export function cachedLanguage(): LanguageCode | undefined {
  const cached = platform.storage.readNote(CACHE_KEY);
  return cached === 'ar' || cached === 'en' || cached === 'fr' ? cached : undefined;
}

export function cacheLanguage(language: LanguageCode): void {
  platform.storage.writeNote(CACHE_KEY, language);
}

/** The last chosen language; English if the user hasn't chosen yet. */
export async function initialLanguage(): Promise<LanguageCode> {
  const chosen = (await platform.storage.open(DEFAULT_AREA)).read('locale');
  const code = chosen ?? (await platform.storage.open(SETTINGS_AREA)).read('lang');
  return code === 'ar' || code === 'fr' ? code : 'en';
}

/** Whether to ask for the language. True until the user has chosen one, even if they were already asked. */
export async function shouldPromptForLanguage(): Promise<boolean> {
  return (await platform.storage.open(DEFAULT_AREA)).read(PROMPT_SEEN) !== true;
}

/** The language to load at startup: the chosen one or, if the user hasn't chosen yet, the phone's language. */
export async function languageToPrepare(): Promise<LanguageCode> {
  return (await shouldPromptForLanguage()) ? phoneLanguage() : initialLanguage();
}

export function phoneLanguage(): LanguageCode {
  const [code] = platform.device.localeName.split('-');
  return code === 'en' || code === 'fr' ? code : 'ar';
}
