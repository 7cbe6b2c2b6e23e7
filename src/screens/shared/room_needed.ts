import { useEffect } from 'react';
import { model } from '../../model/model';
import { closeDialogs } from '../../ui/dialogs';
import { navigation } from '../../ui/navigation';

/** For screens that act in the room. Once the user is out of it, the chat tells them why. */
export function useRoomNeeded(): void {
  const isOut = model.room.joinState.kind === 'out';
  useEffect(() => {
    if (!isOut) return;
    closeDialogs();
    navigation.backTo('/RoomChatScr');
  }, [isOut]);
}
