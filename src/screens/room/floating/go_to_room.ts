import { closeDialogs } from '../../../ui/dialogs';
import { navigation } from '../../../ui/navigation';
import { confirmCloseAll } from '../../../ui/unsaved_input';

/**
 * Returns from any screen to the room. Resolves with false if the user decides to stay on the screen
 * because of unsaved input.
 */
export async function goToRoom(prepareRoom = () => {}): Promise<boolean> {
  if (!(await confirmCloseAll())) return false;
  closeDialogs();
  // Called before the room becomes visible, because the conversation that is open at that moment is
  // marked as read.
  prepareRoom();
  navigation.backTo('/RoomChatScr');
  return true;
}
