import type { ReactNode } from 'react';
import styles from './unseen.module.css';

/** Words for those who can't see what the others take from the place or the picture. */
export const Unseen = ({ children }: { readonly children: ReactNode }) => (
  <span className={styles.unseen}>{children}</span>
);
