import fingerprint from '@material-symbols/svg-400/rounded/fingerprint.svg';
import padlock from '@material-symbols/svg-400/rounded/lock.svg';
import { when } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { tr } from '../../i18n/translations';
import { confirm } from '../../ui/confirm';
import { showDialog } from '../../ui/dialogs';
import { NoticeCard } from '../../ui/notice_card';
import { pendingTasks } from '../../ui/pending_tasks';
import { useUnmountSignal } from '../../ui/use_unmount_signal';
import { account } from '../account';
import { appLock } from './app_lock';
import { SixDigitsField } from './six_digits_field';
import styles from './unlock.module.css';

/** Whether the account is open; "guest" if the user has signed out instead, to continue as a guest. */
type UnlockResult = boolean | 'guest';

let pendingUnlock: Promise<UnlockResult> | null = null;

/**
 * Restores the signed-in account, and asks the user to unlock it if it has a lock. Resolves with false
 * if they go back instead. The account stays unlocked until the app is closed or the user signs out.
 */
export function openAccount(): Promise<UnlockResult> {
  pendingUnlock ??= unlock().finally(() => {
    pendingUnlock = null;
  });
  return pendingUnlock;
}

async function unlock(): Promise<UnlockResult> {
  await account.open();
  const { hasPin, ...options } = await appLock.state();
  if (!account.user || !hasPin || appLock.isOpen) return true;
  if (options.hasBiometrics && (await appLock.openWithBiometrics())) return true;
  const answer = await showDialog<true | 'guest'>({
    label: tr('app_unlock_title'),
    dismissible: false,
    content: (close) => (
      <UnlockForm {...options} onGuest={() => close('guest')} onOpen={() => close(true)} />
    ),
  });
  if (answer === 'guest') await account.signOut();
  // The dialog also closes when the user signs out. Then there is nothing left to lock.
  return answer ?? !account.user;
}

interface UnlockFormProps {
  readonly hasBiometrics: boolean;
  /** Whether each attempt is delayed because of several wrong PINs. */
  readonly isSlow: boolean;
  readonly onOpen: () => void;
  readonly onGuest: () => void;
}

const UnlockForm = observer(({ hasBiometrics, onOpen, onGuest, ...initial }: UnlockFormProps) => {
  const [pin, setPin] = useState('');
  const [wrongPins, setWrongPins] = useState(0);
  const [isSlow, setIsSlow] = useState(initial.isSlow);
  const isChecking = pendingTasks.has(appLock);
  const unmountSignal = useUnmountSignal();
  // Close the form if the server ends the session or the user signs out in another tab.
  useEffect(() => when(() => !account.user, onOpen), [onOpen]);

  async function unlockWithPin() {
    if (await appLock.openWithPin(pin)) return onOpen();
    setIsSlow((await appLock.state()).isSlow);
    setWrongPins(wrongPins + 1);
    setPin('');
  }

  async function unlockWithBiometrics() {
    if (await appLock.openWithBiometrics()) onOpen();
  }

  /** Lets users who have forgotten their PIN continue, after a confirmation, since this signs them out. */
  async function continueAsGuest() {
    const isSure = await confirm({
      title: tr('app_unlock_guest_title'),
      text: tr('app_unlock_guest_desc'),
      action: tr('continue_as_guest'),
      signal: unmountSignal,
    });
    if (isSure) onGuest();
  }

  const biometrics = {
    label: tr('app_biometric_unlock'),
    run: () => pendingTasks.run(appLock, unlockWithBiometrics),
    disabled: isChecking,
  };
  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        event.preventDefault();
        void pendingTasks.run(appLock, unlockWithPin);
      }}
    >
      <NoticeCard
        actions={[
          { label: tr('continue_as_guest'), run: continueAsGuest },
          ...(hasBiometrics ? [biometrics] : []),
          { label: tr('unlock'), disabled: isChecking, isWaiting: isChecking },
        ]}
        icon={hasBiometrics ? fingerprint : padlock}
        title={tr('app_unlock_title')}
      >
        <p>{tr(hasBiometrics ? 'app_unlock_biometric_or_pin' : 'app_unlock_subtitle')}</p>
        <SixDigitsField
          autoComplete="off"
          autoFocus={!hasBiometrics || wrongPins > 0}
          hidden
          // Changing the key recreates the field, which focuses it.
          key={wrongPins}
          label="PIN"
          onChange={setPin}
          value={pin}
        />
        {wrongPins > 0 && (
          <p className={styles.wrong} role="alert">
            {tr('app_unlock_wrong_pin')}
          </p>
        )}
        {isSlow && <p>{tr('app_unlock_takes_longer')}</p>}
      </NoticeCard>
    </form>
  );
});
