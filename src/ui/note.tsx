/*
 * Shows the children as a paragraph behind an info icon; it holds no state and takes nothing else
 * from the caller.
 */
import info from '@material-symbols/svg-400/rounded/info.svg';
import type { ReactNode } from 'react';
import { Icon } from './icon';
import styles from './note.module.css';

/** A hint about the content below it. */
export function Note({ children }: { readonly children: ReactNode }) {
  return (
    <p className={styles.note}>
      <Icon size={20} src={info} />
      <span>{children}</span>
    </p>
  );
}
