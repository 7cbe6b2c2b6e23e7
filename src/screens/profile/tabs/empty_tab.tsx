import { type TranslationKey, tr } from '../../../i18n/translations';
import styles from './empty_tab.module.css';

interface EmptyTabProps {
  readonly text: TranslationKey;
  /** Whether the server has replied. Until then, it isn't known whether the list is empty. */
  readonly isLoaded: boolean;
}

/** The message shown instead of an empty list. */
export function EmptyTab({ text, isLoaded }: EmptyTabProps) {
  return isLoaded && <p className={styles.empty}>{tr(text)}</p>;
}
