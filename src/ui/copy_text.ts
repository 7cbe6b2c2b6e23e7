import { tr } from '../i18n/translations';
import { platform } from '../platform/platform';
import { stripIsolateMarks } from '../text/bidi';
import { showFailure } from './snack_bars';

/** Copies text to the clipboard. If the phone doesn't allow it, informs the user and resolves with false. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await platform.phone.copyText(stripIsolateMarks(text));
    return true;
  } catch (error) {
    console.debug('[Clipboard]', error);
    showFailure(tr('error'), tr('copying_forbidden'));
    return false;
  }
}
