import type { ReactNode } from 'react';
import { BackButton } from './back_button';
import styles from './page_head.module.css';

interface PageHeadProps {
  readonly title: string;
  readonly subtitle: string;
  /** The button at its end. */
  readonly children?: ReactNode;
}

/** What a page is called and what it is for, on the accent of the room. */
export function PageHead({ title, subtitle, children }: PageHeadProps) {
  return (
    <header className={styles.head} data-gives-way>
      <BackButton />
      <div>
        <h1>{title}</h1>
        <p>{subtitle}</p>
      </div>
      {children}
    </header>
  );
}
