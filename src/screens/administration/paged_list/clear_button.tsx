import sweep from '@material-symbols/svg-400/rounded/delete_sweep.svg';
import { observer } from 'mobx-react-lite';
import { type TranslationKey, tr } from '../../../i18n/translations';
import type { Outcome } from '../../../remote/outcome';
import { confirm } from '../../../ui/confirm';
import { IconButton } from '../../../ui/icon_button';
import { pendingTasks } from '../../../ui/pending_tasks';
import { runWithFeedback } from '../../shared/request_feedback';
import styles from './clear_button.module.css';
import type { EntryList, EntrySource } from './entry_list';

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

/** A log that users with enough rights can clear. */
export interface ClearableLog {
  readonly texts: LogTexts;
  canClear(): boolean;
  clear(): Promise<Outcome>;
}

interface ClearButtonProps<Entry> {
  readonly list: EntryList<Entry, EntrySource<Entry> & ClearableLog>;
}

/** A button that clears a log for everybody, after asking for confirmation. Hidden if the user may not do that. */
export const ClearButton = observer(<Entry,>({ list }: ClearButtonProps<Entry>) => {
  const { source } = list;
  if (!source.canClear()) return null;
  const { texts } = source;
  const label = tr(texts.clear);
  const title = tr(texts.clearTitle);
  const run = async () => {
    const text = tr(texts.clearQuestion);
    if (!(await confirm({ title, text, action: tr('clear'), tone: 'danger' }))) return;
    await runWithFeedback({
      task: list,
      title: tr(texts.log),
      successText: tr(texts.cleared),
      request: () => list.delete(list.entries, source.clear()),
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
