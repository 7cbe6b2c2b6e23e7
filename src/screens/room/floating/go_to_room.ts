import { closeDialogs } from '../../../ui/dialogs';
import { navigation } from '../../../ui/navigation';
import { confirmCloseAll } from '../../../ui/unsaved_input';

/** Returns from any screen to the room. Resolves with false if the user decides to keep unsaved input instead. */
export async function goToRoom(prepareRoom = () => {}): Promise<boolean> {
  if (!(await confirmCloseAll())) return false;
  closeDialogs();
  // Called before the room becomes visible: the conversation that is open then is marked as read.
  prepareRoom();
  navigation.backTo('/RoomChatScr');
  return true;
}
