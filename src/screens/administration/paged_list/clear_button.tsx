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

/** The messages and labels for a log. */
export interface LogTexts {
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
  readonly texts: LogTexts;
  readonly clear: () => Promise<Outcome>;
}

/** A button that clears a log for everybody, after asking for confirmation. */
export const ClearButton = observer(<Entry,>({ list, texts, clear }: ClearButtonProps<Entry>) => {
  const label = tr(texts.clear);
  const title = tr(texts.clearTitle);
  const run = async () => {
    const text = tr(texts.clearQuestion);
    if (!(await confirm({ title, text, action: tr('clear'), tone: 'danger' }))) return;
    await runWithFeedback({
      task: list,
      title: tr(texts.log),
      successText: tr(texts.cleared),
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
