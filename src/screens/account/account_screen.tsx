import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { account } from '../../account/account';
import { appLock } from '../../account/lock/app_lock';
import { openAccount } from '../../account/lock/unlock';
import { tr } from '../../i18n/translations';
import { homePages } from '../../ui/home_pages';
import { roomAccent } from '../../ui/room_accent';
import { useRefreshOnShow } from '../../ui/screen_visibility';
import { SignInCard } from '../shared/sign_in/sign_in_card';
import styles from './account_screen.module.css';
import { Dashboard } from './dashboard/dashboard';

/** The home screen's account page: the sign-in forms, or the dashboard if the user is signed in. */
export const AccountScreen = observer(() => {
  const { user } = account;
  if (!useAccountUnlock(user?.id ?? '')) return null;
  return (
    <div className={styles.page} style={roomAccent()}>
      {user ? (
        <Dashboard user={user} />
      ) : (
        <>
          <img alt="" className={styles.logo} src="/assets/icon/icon.png" />
          <SignInCard />
        </>
      )}
      <p className={styles.note}>{tr('account_server_authority_note')}</p>
    </div>
  );
});

/**
 * Asks the user to unlock the account if it is locked, and returns whether it is unlocked. If the user cancels,
 * the home screen returns to the previous page. Runs each time the page is shown, because somebody may have signed
 * in or set a PIN in another tab.
 */
function useAccountUnlock(userId: string): boolean {
  const [unlockedUserId, setUnlockedUserId] = useState<string | null>(null);
  useRefreshOnShow(() => {
    let isActive = true;
    const unlock = async () => {
      if (await appLock.isLocked()) setUnlockedUserId(null);
      const isOpen = await openAccount();
      if (!isActive) return;
      if (isOpen) setUnlockedUserId(userId);
      else homePages.goBack();
    };
    void unlock();
    return () => {
      isActive = false;
    };
  }, userId);
  return unlockedUserId === userId;
}
