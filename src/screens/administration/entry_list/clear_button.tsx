/*
 * Draws an icon button that runs the given clearing request after a confirmation, then tells the
 * user the outcome.
 */
import sweep from '@material-symbols/svg-400/rounded/delete_sweep.svg';
import { tr } from '../../../i18n/translations';
import type { Outcome } from '../../../session/requests';
import { confirm } from '../../../ui/confirm';
import { Icon } from '../../../ui/icon';
import { tellOutcome } from '../../room/menus/outcome';
import styles from './clear_button.module.css';
import type { EntryList } from './entry_list';

interface ClearButtonProps<Entry> {
  readonly list: EntryList<Entry>;
  /**
   * Serves as the tooltip, the accessible name and the title of the question.
   */
  readonly label: string;
  /** What the log is called. */
  readonly log: string;
  readonly question: string;
  /**
   * Should report failure through the outcome: a rejected promise would skip the message below.
   */
  readonly clear: () => Promise<Outcome>;
}

/** Empties a log for everybody, after a question. */
export function ClearButton<Entry>({ list, label, log, question, clear }: ClearButtonProps<Entry>) {
  const run = async () => {
    if (!(await confirm({ title: label, text: question, action: tr('clear') }))) return;
    const outcome = await clear();
    // The list is reloaded only after success, and the reload isn't awaited, so the message
    // appears without waiting for it.
    if (outcome.status === 'done') void list.refresh();
    tellOutcome(log, tr('log_cleared'), outcome);
  };
  return (
    <button aria-label={label} className={styles.button} onClick={run} title={label} type="button">
      <Icon size={22} src={sweep} />
    </button>
  );
}
