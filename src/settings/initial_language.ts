import type { LanguageCode } from '../i18n/texts';
import { DEFAULT_BOX } from '../platform/device_storage';
import { platform } from '../platform/platform';

export const SETTINGS_BOX = 'general_settings_box';
export const PROMPT_SEEN = 'locale_prompt_seen';

const CACHE_KEY = 'language';

/** The user's last choice as it was noted: there at once, while boxes may take long to open. */
export function notedLanguage(): LanguageCode | undefined {
  const cached = platform.storage.noted(CACHE_KEY);
  return cached === 'ar' || cached === 'en' || cached === 'fr' ? cached : undefined;
}

export function noteLanguage(language: LanguageCode): void {
  platform.storage.note(CACHE_KEY, language);
}

/** The language to start in: the user's last choice. */
export async function initialLanguage(): Promise<LanguageCode> {
  const chosen = (await platform.storage.open(DEFAULT_BOX)).read('locale');
  const code = chosen ?? (await platform.storage.open(SETTINGS_BOX)).read('lang');
  return code === 'ar' || code === 'fr' ? code : 'en';
}

/** Whether the user has yet to be asked for their language. */
export async function shouldPromptForLanguage(): Promise<boolean> {
  return (await platform.storage.open(DEFAULT_BOX)).read(PROMPT_SEEN) !== true;
}

/** The language that the app gets ready in: the one that the user will most likely choose, until they have. */
export async function languageToPrepare(): Promise<LanguageCode> {
  return (await shouldPromptForLanguage()) ? phoneLanguage() : initialLanguage();
}

export function phoneLanguage(): LanguageCode {
  const [code] = platform.device.localeName.split('-');
  return code === 'en' || code === 'fr' ? code : 'ar';
}
