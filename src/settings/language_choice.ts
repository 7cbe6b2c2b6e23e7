import { type LanguageCode, translations } from '../i18n/translations';
import { DEFAULT_BOX } from '../platform/boxes';
import { platform } from '../platform/platform';
import { PROMPT_SEEN, SETTINGS_BOX } from './initial_language';
import { personalSettings } from './personal_settings';

/** The user's choice of the app's language, now and at its next start. */
export const languageChoice = {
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
