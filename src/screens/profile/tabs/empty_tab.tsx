import { type TranslationKey, tr } from '../../../i18n/translations';
import styles from './empty_tab.module.css';

interface EmptyTabProps {
  readonly text: TranslationKey;
  /** Until the server has replied, it isn't known whether the list is empty. */
  readonly isLoaded: boolean;
}

/** Shown in place of an empty list. */
export function EmptyTab({ text, isLoaded }: EmptyTabProps) {
  return isLoaded && <p className={styles.empty}>{tr(text)}</p>;
}
