import { personalSettings } from '../../settings/personal_settings';
import { showSnackBar } from '../../ui/snack_bars';

/** A short notice at the bottom of the room, unless the user wants none. */
export function showNotice(title: string, message: string): void {
  if (personalSettings.hidePopup) return;
  showSnackBar({ title, message, position: 'bottom', durationMs: 3000 });
}
