import type { ReactNode } from 'react';
import { BackButton } from './back_button';
import styles from './page_header.module.css';

interface PageHeaderProps {
  readonly title: string;
  readonly subtitle: string;
  /** The button at the end of the header. */
  readonly children?: ReactNode;
}

/** The title and subtitle of a page. In a room, the background has the room's color. */
export function PageHeader({ title, subtitle, children }: PageHeaderProps) {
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
