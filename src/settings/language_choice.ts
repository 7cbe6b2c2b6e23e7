import { type LanguageCode, translations } from '../i18n/translations';
import { DEFAULT_BOX } from '../platform/boxes';
import { platform } from '../platform/platform';
import { SETTINGS_BOX } from './initial_language';
import { personalSettings } from './personal_settings';

const PROMPT_SEEN = 'locale_prompt_seen';

/** The user's choice of the app's language, now and at its next start. */
export const languageChoice = {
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
