/*
 * Opens a sheet with the account's sessions and lets the user end those on other devices. The list
 * belongs to the `Sessions` object passed in, which the caller shares, so a change made here also
 * reaches the caller's page. The sheet asks for a fresh list when it opens and redraws as an
 * observer when the list or the busy state changes. Times are formatted in the app's language.
 */
import close from '@material-symbols/svg-400/rounded/close.svg';
import devices from '@material-symbols/svg-400/rounded/devices.svg';
import logout from '@material-symbols/svg-400/rounded/logout.svg';
import phone from '@material-symbols/svg-400/rounded/mobile.svg';
import verified from '@material-symbols/svg-400/rounded/verified.svg';
import { observer } from 'mobx-react-lite';
import { useCallback, useEffect } from 'react';
import type { Sessions } from '../../../account/sign_in/sessions';
import { tr, translations } from '../../../i18n/translations';
import { parseServerDate } from '../../../text/server_date';
import { showDialog } from '../../../ui/dialogs';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { listKey } from '../../../ui/list_key';
import { LoadingOrRetry } from '../../../ui/loading_or_retry';
import styles from './devices_sheet.module.css';

/** Lists the devices on which the account is signed in, and lets the user sign out a lost phone. */
export async function showDevices(sessions: Sessions): Promise<void> {
  await showDialog({
    label: tr('profile_center_devices'),
    kind: 'sheet',
    content: (onClose) => <Devices sessions={sessions} onClose={onClose} />,
  });
}

interface DevicesProps {
  readonly sessions: Sessions;
  readonly onClose: () => void;
}

const Devices = observer(({ sessions, onClose }: DevicesProps) => {
  // The callback stays the same for as long as `sessions` does. The effect below depends on it: a
  // new function on each render would run the effect again, and each answer that redraws the sheet
  // would cause another request.
  const reload = useCallback(() => sessions.refreshList(), [sessions]);
  // React takes an effect's return value for a cleanup function, so `void` drops the promise.
  useEffect(() => void reload(), [reload]);
  // A missing list shows loading or a retry, an empty one a text, and a filled one its rows. The
  // first check looks at the list and not at `isBusy`, so rows already loaded stay in view during
  // a reload. The device in use gets a mark in place of the button. The others can be signed out
  // if they have an id and nothing else is under way.
  return (
    <div aria-busy={sessions.isBusy} className={styles.sheet}>
      <header>
        <h2>{tr('profile_center_devices')}</h2>
        <IconButton icon={close} label={tr('close')} onClick={onClose} />
      </header>
      {!sessions.list && (
        <LoadingOrRetry
          isLoading={sessions.isBusy}
          onRetry={reload}
          errorMessage={tr('account_no_answer')}
        />
      )}
      {sessions.list?.length === 0 && (
        <p className={styles.none}>{tr('profile_center_devices_none')}</p>
      )}
      <ul>
        {sessions.list?.map((session, index) => (
          <li data-current={session.isCurrent} key={listKey(session, index)}>
            <Icon src={session.isCurrent ? phone : devices} />
            <div>
              <strong>{session.device}</strong>
              <small>{readableTime(session.lastSeen)}</small>
            </div>
            {session.isCurrent ? (
              <span aria-label={tr('profile_center_device_this')} role="img">
                <Icon src={verified} />
              </span>
            ) : (
              <IconButton
                icon={logout}
                label={tr('profile_center_device_end')}
                disabled={!session.id || sessions.isBusy}
                onClick={() => sessions.end(session)}
              />
            )}
          </li>
        ))}
      </ul>
    </div>
  );
});

/** Formats a time from the server. If it can't be parsed, it is returned unchanged. */
function readableTime(text: string): string {
  // A text such as "yesterday", if it can't be parsed, is shown as it is, and an empty one becomes
  // a hyphen so that the row isn't left blank.
  const time = parseServerDate(text);
  if (!time) return text || '-';
  // The locale is the language chosen in the app, which may differ from the browser's. No time
  // zone is given, so the device's own applies.
  return new Intl.DateTimeFormat(translations.language, {
    dateStyle: 'medium',
    timeStyle: 'short',
  }).format(time);
}
