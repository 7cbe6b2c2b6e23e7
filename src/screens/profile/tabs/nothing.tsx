import { type TranslationKey, tr } from '../../../i18n/translations';
import styles from './nothing.module.css';

/** Stands in for a list without entries. */
export function Nothing({ text }: { readonly text: TranslationKey }) {
  return <p className={styles.nothing}>{tr(text)}</p>;
}
