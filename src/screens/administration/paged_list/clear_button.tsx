import sweep from '@material-symbols/svg-400/rounded/delete_sweep.svg';
import { observer } from 'mobx-react-lite';
import { type TranslationKey, tr } from '../../../i18n/translations';
import type { Outcome } from '../../../remote/outcome';
import { confirm } from '../../../ui/confirm';
import { IconButton } from '../../../ui/icon_button';
import { pendingTasks } from '../../../ui/pending_tasks';
import { runWithFeedback } from '../../shared/request_feedback';
import styles from './clear_button.module.css';
import type { EntryList } from './entry_list';

/** The texts about a log. */
export interface LogWords {
  readonly title: TranslationKey;
  /** The log's name in notices. */
  readonly log: TranslationKey;
  readonly none: TranslationKey;
  readonly clear: TranslationKey;
  readonly clearTitle: TranslationKey;
  readonly clearQuestion: TranslationKey;
  readonly cleared: TranslationKey;
}

interface ClearButtonProps<Entry> {
  readonly list: EntryList<Entry>;
  readonly words: LogWords;
  readonly clear: () => Promise<Outcome>;
}

/** Clears a log for everybody, after a confirmation. */
export const ClearButton = observer(<Entry,>({ list, words, clear }: ClearButtonProps<Entry>) => {
  const label = tr(words.clear);
  const title = tr(words.clearTitle);
  const run = async () => {
    if (!(await confirm({ title, text: tr(words.clearQuestion), action: tr('clear') }))) return;
    await runWithFeedback({
      about: list,
      title: tr(words.log),
      done: tr(words.cleared),
      request: () => list.delete(list.entries, clear()),
    });
  };
  return (
    <IconButton
      aria-busy={pendingTasks.has(list)}
      disabled={pendingTasks.has(list)}
      icon={sweep}
      label={label}
      size={22}
      className={styles.button}
      onClick={run}
      title={label}
    />
  );
});
