import { useEffect } from 'react';
import { model } from '../../model/model';
import { closeDialogs } from '../../ui/dialogs';
import { navigation } from '../../ui/navigation';

/** Closes the screen and returns to the chat once the user is no longer in the room. The chat shows the reason. */
export function useCloseAfterRoomExit(): void {
  const isOut = model.room.joinState.kind === 'out';
  useEffect(() => {
    if (!isOut) return;
    closeDialogs();
    navigation.backTo('/RoomChatScr');
  }, [isOut]);
}
