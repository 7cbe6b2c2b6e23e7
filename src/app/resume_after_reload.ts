import { wasInside } from '../model/join_state';
import { model } from '../model/model';
import { controlPanel } from '../remote/control_panel';
import { persistedTab } from '../session/connection/persisted_tab';
import { persistedStay } from '../session/persistence/persisted_stay';
import { navigation } from '../ui/navigation';

/**
 * Prepares the user's return to the room, or to its door, after a page reload. Call the returned
 * function once the app is visible. Returns null if the user wasn't in a room.
 */
export async function findRoomToResume(): Promise<(() => Promise<void>) | null> {
  if (!(await persistedTab.restore())) return null;
  const resume = await (wasInside(model.room.joinState)
    ? prepareReturnToRoom()
    : prepareReturnToDoor());
  return async () => {
    // A duplicated tab has a copy of the original tab's storage, but the stay must continue only in the original.
    if (!(await persistedStay.isOpenElsewhere()) && (await canUseName())) {
      resume();
      return;
    }
    model.resetRoom();
    void persistedTab.remove();
    // Somebody else may be using the phone now, and shouldn't be offered this name.
    const { clearNextProtectedName } = await import('../account/account');
    clearNextProtectedName();
  };
}

async function prepareReturnToRoom(): Promise<() => void> {
  const [{ roomConnection }] = await Promise.all([
    import('../session/connection/room_connection'),
    import('../screens/room/room_chat_screen'),
  ]);
  return () => {
    void roomConnection.rejoin();
    navigation.replaceAll('/RoomChatScr');
  };
}

async function prepareReturnToDoor(): Promise<() => void> {
  const { resumeWaitingAtDoor } = await import('../screens/entry/entry_dialog');
  return () => void resumeWaitingAtDoor();
}

/** Names that belong to an account can only be used while the account is signed in and unlocked. */
async function canUseName(): Promise<boolean> {
  const { usesAccountName, ownNickname } = model;
  const { loginProfiles } = await import('../account/login_profiles');
  if (!usesAccountName && !(await loginProfiles.findServerName(ownNickname))) return true;
  const isSignedIn = usesAccountName ? persistedStay.isOwnerSignedIn : controlPanel.isAuthenticated;
  if (!(await isSignedIn())) return false;
  const { openAccount } = await import('../account/lock/unlock');
  return (await openAccount()) && isSignedIn();
}
