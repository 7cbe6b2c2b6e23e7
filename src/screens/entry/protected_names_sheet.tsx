/*
 * Lets a signed-in user pick one of their account's names, and hands it over only after the server
 * has confirmed it. The path runs through a session check, unlocking, loading and the dialog, and
 * it stops quietly if the user has moved to another screen in the meantime. `pendingTasks` holds
 * the shared state: one key marks the loading, and the loaded list itself is the key for a running
 * confirmation.
 */
import check from '@material-symbols/svg-400/rounded/check.svg';
import chevron from '@material-symbols/svg-400/rounded/chevron_right.svg';
import shield from '@material-symbols/svg-400/rounded/verified_user.svg';
import { when } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { account } from '../../account/account';
import { openAccount } from '../../account/lock/unlock';
import { dirAndLang } from '../../i18n/direction';
import { tr } from '../../i18n/translations';
import { controlPanel } from '../../remote/control_panel';
import { showDialog } from '../../ui/dialogs';
import { Icon } from '../../ui/icon';
import { pendingTasks } from '../../ui/pending_tasks';
import { rememberScreen } from '../../ui/remember_screen';
import { showFailure, showNotice } from '../../ui/snack_bars';
import { useUnmountSignal } from '../../ui/use_unmount_signal';
import { Avatar } from '../shared/avatar';
import { confirmOwnName, loadProtectedNames, type ProtectedName } from './protected_names';
import styles from './sheets.module.css';

const LOADING_NAMES = 'names of the account';

export const isLoadingNames = (): boolean => pendingTasks.has(LOADING_NAMES);

/**
 * Lets the user choose one of their account's names. The server must confirm that the name is
 * theirs. Resolves with undefined if none was chosen, or when the signal aborts, and with "guest" if the
 * user has signed out instead of unlocking the account.
 */
export async function showProtectedNamesSheet(
  chosenId: number,
  signal: AbortSignal,
): Promise<ProtectedName | 'guest' | undefined> {
  // Ignores a second call while the names are still loading, which would otherwise open a second
  // sheet.
  if (isLoadingNames()) return undefined;
  // Must be taken before the first `await`, since the later checks compare against the screen on
  // which the user started.
  const isStillHere = rememberScreen();
  if (!(await controlPanel.isAuthenticated())) {
    showNotice(tr('info'), tr('login_required'));
    return undefined;
  }
  const access = await openAccount();
  if (access === 'guest') return access;
  // The session is checked again because it may have ended while the user was unlocking the
  // account.
  if (!access || !(await controlPanel.isAuthenticated())) return undefined;
  if (!isStillHere()) return undefined;
  let names: readonly ProtectedName[] | null | undefined;
  await pendingTasks.run(LOADING_NAMES, async () => {
    names = await loadProtectedNames();
  });
  if (!isStillHere()) return undefined;
  if (!names) {
    showFailure(tr('server_registered_names'), tr('account_no_answer'));
    return undefined;
  }
  if (names.length === 0) {
    showNotice(tr('info'), tr('server_names_empty'));
    return undefined;
  }
  // A constant keeps its narrowed type inside the `content` callback, whereas TypeScript would
  // treat the reassigned `names` as possibly null there.
  const loadedNames = names;
  return showDialog<ProtectedName>({
    label: tr('server_registered_names'),
    kind: 'sheet',
    signal,
    content: (close) => <ProtectedNames chosenId={chosenId} names={loadedNames} onClose={close} />,
  });
}

interface ProtectedNamesProps {
  readonly names: readonly ProtectedName[];
  readonly chosenId: number;
  readonly onClose: (name?: ProtectedName) => void;
}

const ProtectedNames = observer(({ names, chosenId, onClose }: ProtectedNamesProps) => {
  const [accountId] = useState(account.user?.id);
  // Remembers the account with which the sheet was opened, and closes without a name as soon as
  // another user or none is signed in: the listed names would no longer be theirs. The effect
  // returns the disposer of `when`, so the observation ends with the component.
  useEffect(() => when(() => account.user?.id !== accountId, onClose), [accountId, onClose]);
  // Using the list as the key disables all its buttons while one name is being confirmed.
  const isChecking = pendingTasks.has(names);
  const unmountSignal = useUnmountSignal();

  async function choose(name: ProtectedName) {
    const isConfirmed = await confirmOwnName(name);
    // The sheet may have closed during the confirmation, in which case neither the result nor an
    // error is of interest.
    if (unmountSignal.aborted) return;
    if (isConfirmed) onClose(name);
    else showFailure(tr('error'), tr('server_name_verify_failed'));
  }

  return (
    <div aria-busy={isChecking} className={styles.sheet}>
      <header>
        <span className={styles.shield}>
          <Icon src={shield} />
        </span>
        <h2>{tr('server_registered_names')}</h2>
      </header>
      <ul className={styles.people}>
        {names.map((name) => (
          <li key={name.id}>
            <button
              aria-pressed={name.id === chosenId}
              className={styles.person}
              disabled={isChecking}
              onClick={() => pendingTasks.run(names, () => choose(name))}
              type="button"
            >
              <Avatar icon={String(name.avatar)} name={name.nickname} photo="" size={42} />
              <span className={styles.text}>
                <strong {...dirAndLang(name.nickname)}>{name.nickname}</strong>
                <small dir="ltr">#{name.id}</small>
              </span>
              <span className={styles.mark}>
                <Icon size={22} src={name.id === chosenId ? check : chevron} />
              </span>
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
});
