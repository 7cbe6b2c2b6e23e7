import { tr, translate } from '../i18n/translations';
import { showSnackBar } from './snack_bars';

/** Tells of something that went wrong, by its key or in its own words. */
export function showError(message: string): void {
  showSnackBar({
    title: sentenceCase(tr('error')),
    message: sentenceCase(translate(message)),
    position: 'top',
    durationMs: 3000,
    tone: 'error',
  });
}

function sentenceCase(text: string): string {
  const [first = '', ...rest] = text;
  return first.toUpperCase() + rest.join('').toLowerCase();
}
