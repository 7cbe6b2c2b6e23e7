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
import { account } from '../account';
import { appLock } from './app_lock';
import { SixDigitsField } from './six_digits_field';
import styles from './unlock.module.css';

let pendingUnlock: Promise<boolean> | null = null;

/**
 * Restores the signed-in account, and asks the user to unlock it if it has a lock. Resolves with false
 * if they go back instead. The account stays unlocked until the app is closed or the user signs out.
 */
export function openAccount(): Promise<boolean> {
  pendingUnlock ??= unlock().finally(() => {
    pendingUnlock = null;
  });
  return pendingUnlock;
}

async function unlock(): Promise<boolean> {
  await account.open();
  const { hasPin, ...options } = await appLock.state();
  if (!account.user || !hasPin || appLock.isOpen) return true;
  if (options.hasBiometrics && (await appLock.openWithBiometrics())) return true;
  const isOpen = await showDialog<true>({
    label: tr('app_unlock_title'),
    dismissible: false,
    content: (close) => <UnlockForm {...options} onOpen={() => close(true)} />,
  });
  // The dialog also closes when the user signs out. Then there is nothing left to lock.
  return isOpen ?? !account.user;
}

interface UnlockFormProps {
  readonly hasBiometrics: boolean;
  /** Whether each attempt is delayed because of several wrong PINs. */
  readonly isSlow: boolean;
  readonly onOpen: () => void;
}

const UnlockForm = observer(({ hasBiometrics, onOpen, ...initial }: UnlockFormProps) => {
  const [pin, setPin] = useState('');
  const [wrongPins, setWrongPins] = useState(0);
  const [isSlow, setIsSlow] = useState(initial.isSlow);
  const isChecking = pendingTasks.has(appLock);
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
          { label: tr('continue_as_guest'), run: () => continueAsGuest(onOpen) },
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

/** Signs the user out after a confirmation, so that they can continue even if they have forgotten their PIN. */
async function continueAsGuest(onDone: () => void): Promise<void> {
  const isSure = await confirm({
    title: tr('app_unlock_guest_title'),
    text: tr('app_unlock_guest_desc'),
    action: tr('continue_as_guest'),
  });
  if (!isSure) return;
  await account.signOut();
  onDone();
}
