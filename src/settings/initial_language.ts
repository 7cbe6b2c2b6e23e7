import type { LanguageCode } from '../i18n/texts';
import { DEFAULT_BOX } from '../platform/boxes';
import { platform } from '../platform/platform';

export const SETTINGS_BOX = 'general_settings_box';

/** The language to start in: the user's last choice. */
export async function initialLanguage(): Promise<LanguageCode> {
  const chosen = (await platform.boxes.open(DEFAULT_BOX)).read('locale');
  const code = chosen ?? (await platform.boxes.open(SETTINGS_BOX)).read('lang');
  return code === 'ar' || code === 'fr' ? code : 'en';
}
