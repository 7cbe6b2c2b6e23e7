import { tr } from '../i18n/translations';
import { platform } from '../platform/platform';
import { stripIsolateMarks } from '../text/bidi';
import { showFailure, showNotice } from './snack_bars';

/** Copies text to the clipboard. Then shows the notice, or an error if the phone doesn't allow copying. */
export async function copyText(text: string, noticeTitle: string, notice: string): Promise<void> {
  try {
    await platform.phone.copyText(stripIsolateMarks(text));
  } catch (error) {
    console.debug('[Clipboard]', error);
    showFailure(tr('error'), tr('copying_forbidden'));
    return;
  }
  showNotice(noticeTitle, notice);
}
