/*
 * Puts a question between the wish to leave and leaveApp, with the dialog's result deciding
 * whether anything happens.
 */
import { tr } from '../../i18n/translations';
import { leaveApp } from '../../ui/back';
import { showDialog } from '../../ui/dialogs';
import { showNotice } from '../../ui/snack_bars';
import styles from './exit_question.module.css';

/** Asks for confirmation, then tries to close the app. If that fails, tells the user to close it. */
export async function exitApp(): Promise<void> {
  const title = tr('app_exit_title');
  const confirmed = await showDialog<boolean>({
    label: title,
    content: (close) => (
      <div className={styles.question}>
        <h2>{title}</h2>
        <p>{tr('app_exit_message')}</p>
        <div className={styles.answers}>
          <button onClick={() => close()} type="button">
            {tr('cancel')}
          </button>
          <button className={styles.confirm} onClick={() => close(true)} type="button">
            {tr('app_exit_confirm')}
          </button>
        </div>
      </div>
    ),
  });
  // Cancelling closes the dialog without a value, so only the confirm button, which passes true,
  // gets past this line.
  if (!confirmed) return;
  // Awaited, so that the notice doesn't appear before the attempt to close has finished.
  await leaveApp();
  showNotice('', tr('app_exit_ready'));
}
