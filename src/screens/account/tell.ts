import { tr } from '../../i18n/translations';
import { showSnackBar } from '../../ui/snack_bars';

/** Says in a few words how something about the account went. */
export function tell(title: 'done' | 'info' | 'error', message: string): void {
  const durationMs = title === 'done' ? 2000 : 4000;
  showSnackBar({ title: tr(title), message, position: 'bottom', durationMs });
}
