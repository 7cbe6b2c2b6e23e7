import { wasInside } from '../model/join_state';
import { model } from '../model/model';
import { controlPanel } from '../remote/control_panel';
import { persistedPlace } from '../session/connection/persisted_place';
import { persistedStay } from '../session/persistence/persisted_stay';
import { navigation } from '../ui/navigation';

/**
 * A reload takes nobody out of their room, nor away from its door. The function leads back there once
 * the user sees the app; null for who was in none.
 */
export async function findRoomToResume(): Promise<(() => Promise<void>) | null> {
  if (!(await persistedPlace.restore())) return null;
  const resume = await (wasInside(model.room.joinState)
    ? prepareReturnToRoom()
    : prepareReturnToDoor());
  return async () => {
    // A copy of the tab knows what the tab knew.
    if (!(await persistedStay.isElsewhere()) && (await canUseName())) {
      resume();
      return;
    }
    model.resetRoom();
    void persistedPlace.forget();
  };
}

async function prepareReturnToRoom(): Promise<() => void> {
  const [{ roomConnection }] = await Promise.all([
    import('../session/connection/room_connection'),
    import('../screens/room/room_chat_screen'),
  ]);
  return () => {
    void roomConnection.comeBack();
    navigation.replaceAll('/RoomChatScr');
  };
}

async function prepareReturnToDoor(): Promise<() => void> {
  const { resumeWaitingAtDoor } = await import('../screens/entry/entry_dialog');
  return () => void resumeWaitingAtDoor();
}

/** A name of the account is behind the account's lock, and gone with the account. */
async function canUseName(): Promise<boolean> {
  const { loginType, namePassword, ownNickname } = model;
  const { loginProfiles } = await import('../account/login_profiles');
  const needsAccount = loginType === '3' && !namePassword;
  if (!needsAccount && !(await loginProfiles.findServerName(ownNickname))) return true;
  const { openAccount } = await import('../account/lock/unlock');
  return (await openAccount()) && controlPanel.isAuthenticated();
}
