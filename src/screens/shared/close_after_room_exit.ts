import { useEffect } from 'react';
import { model } from '../../model/model';
import { closeDialogs } from '../../ui/dialogs';
import { navigation } from '../../ui/navigation';

/** Closes a screen that needs the room once the user is no longer in it: the chat shows them why. */
export function useCloseAfterRoomExit(): void {
  const isOut = model.room.joinState.kind === 'out';
  useEffect(() => {
    if (!isOut) return;
    closeDialogs();
    navigation.backTo('/RoomChatScr');
  }, [isOut]);
}
