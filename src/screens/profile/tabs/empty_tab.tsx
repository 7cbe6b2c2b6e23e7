import { type TranslationKey, tr } from '../../../i18n/translations';
import styles from './empty_tab.module.css';

interface EmptyTabProps {
  readonly text: TranslationKey;
  /** Until the server has answered, nobody can tell. */
  readonly isLoaded: boolean;
}

/** Stands in for a list without entries. */
export function EmptyTab({ text, isLoaded }: EmptyTabProps) {
  return isLoaded && <p className={styles.empty}>{tr(text)}</p>;
}
