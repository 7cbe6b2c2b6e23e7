import { direction } from '../i18n/direction';
import styles from './written_text.module.css';

/** What people or servers have written: each line runs its own way. */
export function WrittenText({ text }: { readonly text: string }) {
  return text.split('\n').map((line, row) => (
    <span className={styles.line} dir={direction.forText(line)} key={row}>
      {line}
    </span>
  ));
}
