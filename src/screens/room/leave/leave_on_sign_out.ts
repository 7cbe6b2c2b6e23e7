import { when } from 'mobx';
import { account } from '../../../account/account';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { closeDialogs } from '../../../ui/dialogs';
import { showWarning } from '../../../ui/snack_bars';
import { roomExit } from './room_exit';

// Closes a room that the user has entered through their account when they sign out, in any tab.

account.signOuts.listen(() => {
  const { kind } = model.room.joinState;
  const isOpen = kind !== 'outside' && kind !== 'leaving';
  if (isOpen && model.usesAccountName) void closeRoom(tr('logged_out'));
});

/** Leaves the room, but keeps the user's conversations and drafts on the device until they sign in again. */
async function closeRoom(reason: string): Promise<void> {
  closeDialogs(({ outlivesAccount }) => !outlivesAccount);
  await roomExit.leaveRoomAndGoHome('for now');
  // The user may be looking at the tab in which they have signed out.
  await when(() => model.isAppInForeground);
  showWarning(reason, tr('info'));
}
