import { GeneralSetCtrl } from '../../settings/general_set_ctrl';
import { showSnackBar } from '../../ui/snack_bars';

/** A short notice at the bottom of the room, unless the user wants none. */
export function bottomRoomNotify(title: string, message: string): void {
  if (GeneralSetCtrl.hideGeneralPopupsEnabled()) return;
  showSnackBar({ title, message, position: 'bottom', durationMs: 3000 });
}
