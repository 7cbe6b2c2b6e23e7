import { type LanguageCode, tr, translations } from '../i18n/translations';
import { DEFAULT_AREA } from '../platform/device_storage';
import { platform } from '../platform/platform';
import { showLanguageChooser } from '../ui/language_chooser';
import { loadWithRetry } from '../ui/load_with_retry';
import { pendingTasks } from '../ui/pending_tasks';
import { showFailure } from '../ui/snack_bars';
import { cacheLanguage, PROMPT_SEEN, SETTINGS_AREA } from './initial_language';
import { personalSettings } from './personal_settings';

/** Identifies the user's latest choice. The texts for an earlier choice may still be loading. */
let latestChoice = {};

/** The language of the app, now and at its next start. */
export const languageChoice = {
  async openChooser(): Promise<void> {
    const language = await showLanguageChooser();
    if (!language) return;
    try {
      await languageChoice.changeLanguage(language);
    } catch (error) {
      console.warn('[Settings]', error);
      showFailure(tr('error'), tr('action_failed'));
    }
  },

  async markLanguagePromptSeen(): Promise<void> {
    await (await platform.storage.open(DEFAULT_AREA)).write(PROMPT_SEEN, true);
  },

  /** Saves the language, and applies it as soon as its texts have loaded. */
  async changeLanguage(language: LanguageCode): Promise<void> {
    const choice = {};
    latestChoice = choice;
    const apply = async () => {
      if (choice === latestChoice) await translations.use(language);
    };
    const showDelay = () => showFailure(tr('error'), tr('choose_language_late'));
    const applied = pendingTasks.run(choice, () => loadWithRetry(apply, showDelay));
    // Saved immediately: the page may be closed before the texts have loaded.
    personalSettings.lang = language;
    await (await platform.storage.open(DEFAULT_AREA)).write('locale', language);
    cacheLanguage(language);
    try {
      await (await platform.storage.open(SETTINGS_AREA)).write('lang', language);
    } catch {
      // This copy isn't essential, because `initialLanguage` reads the default storage area first.
    }
    await languageChoice.markLanguagePromptSeen();
    await applied;
  },
};
