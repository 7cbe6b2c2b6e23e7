import { model } from '../model/model';
import { controlPanel } from '../remote/control_panel';
import { keptPlace } from '../session/connection/kept_place';
import { navigation } from '../ui/navigation';

/**
 * A reload takes nobody out of their room. The function leads back into it once the user sees the
 * app; null for who was in none.
 */
export async function findWayBack(): Promise<(() => Promise<void>) | null> {
  if (!(await keptPlace.restore())) return null;
  const [{ roomConnection }, { isInRoomElsewhere }] = await Promise.all([
    import('../session/connection/room_connection'),
    import('../session/connection/room_stay'),
    import('../screens/room/room_chat_screen'),
  ]);
  return async () => {
    // A copy of the tab knows what the tab knew.
    if ((await isInRoomElsewhere()) || !(await mayUseName())) {
      model.resetRoom();
      void keptPlace.forget();
      return;
    }
    if (model.room.entry === 'waiting') {
      const { waitOn } = await import('../screens/entry/entry_dialog');
      void waitOn();
      return;
    }
    void roomConnection.comeBack();
    navigation.replaceAll('/RoomChatScr');
  };
}

/** A name of the account is behind the account's lock, and gone with the account. */
async function mayUseName(): Promise<boolean> {
  if (model.loginType !== '3' || model.namePassword) return true;
  const { openAccount } = await import('../screens/account/lock/unlock');
  return (await openAccount()) && controlPanel.isAuthenticated();
}
