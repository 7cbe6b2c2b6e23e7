import { type TranslationKey, tr } from '../../../i18n/translations';
import styles from './nothing.module.css';

interface NothingProps {
  readonly text: TranslationKey;
  /** Until the server has answered, nobody can tell. */
  readonly isKnown: boolean;
}

/** Stands in for a list without entries. */
export function Nothing({ text, isKnown }: NothingProps) {
  return isKnown && <p className={styles.nothing}>{tr(text)}</p>;
}
