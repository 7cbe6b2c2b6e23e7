import { closeDialogs } from '../../../ui/dialogs';
import { navigation } from '../../../ui/navigation';
import { mayCloseAll } from '../../../ui/unsaved';

/** Leads from any screen back to the room; false where that would lose something that the user has typed. */
export async function goToRoom(prepareRoom = () => {}): Promise<boolean> {
  if (!(await mayCloseAll())) return false;
  closeDialogs();
  // Before the room is in sight: what is open there is read then.
  prepareRoom();
  navigation.backTo('/RoomChatScr');
  return true;
}
