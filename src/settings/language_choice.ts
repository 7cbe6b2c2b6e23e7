import { type LanguageCode, translations } from '../i18n/translations';
import { DEFAULT_BOX } from '../platform/boxes';
import { platform } from '../platform/platform';
import { personalSettings, SETTINGS_BOX } from './personal_settings';

const PROMPT_SEEN = 'locale_prompt_seen';

/** Which language the app speaks, now and at its next start. */
export const languageChoice = {
  /** The language to start in. */
  async initialLanguage(): Promise<LanguageCode> {
    const chosen = (await platform.boxes.open(DEFAULT_BOX)).read('locale');
    const code = chosen ?? (await platform.boxes.open(SETTINGS_BOX)).read('lang');
    return code === 'ar' || code === 'fr' ? code : 'en';
  },

  /** Whether the user has yet to be asked for their language. */
  async shouldPromptForLanguage(): Promise<boolean> {
    return (await platform.boxes.open(DEFAULT_BOX)).read(PROMPT_SEEN) !== true;
  },

  async markLanguagePromptSeen(): Promise<void> {
    await (await platform.boxes.open(DEFAULT_BOX)).write(PROMPT_SEEN, true);
  },

  /** Applies a language to the running app and keeps it. */
  async changeLanguage(language: LanguageCode): Promise<void> {
    await translations.use(language);
    await (await platform.boxes.open(DEFAULT_BOX)).write('locale', language);
    try {
      await (await platform.boxes.open(SETTINGS_BOX)).write('lang', language);
    } catch {
      // The default box, which is asked first, has it.
    }
    personalSettings.lang = language;
    await languageChoice.markLanguagePromptSeen();
  },
};
