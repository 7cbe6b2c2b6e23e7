import { tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { personalSettings } from '../../settings/personal_settings';
import { confirm } from '../../ui/confirm';
import { showNotice } from '../../ui/snack_bars';

/**
 * Restores the default settings after asking for confirmation. They are only stored when the user presses "Save".
 */
export async function askToReset(): Promise<void> {
  platform.phone.selectionClick();
  const title = tr('reset');
  if (!(await confirm({ title, text: tr('settings_reset_confirm'), action: title }))) return;
  personalSettings.reset();
  showNotice(tr('settings_reset_done_title'), tr('settings_reset_done_message'));
}
