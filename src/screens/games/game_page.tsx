import type { ReactNode } from 'react';
import { BackButton } from '../../ui/back_button';
import styles from './game_page.module.css';

interface GamePageProps {
  readonly title: string;
  readonly children: ReactNode;
  /** Beside the title. */
  readonly action?: ReactNode;
  /** Lies over the end of what scrolls: a board that moved would have its player hit another cell. */
  readonly notice?: ReactNode;
  /** Stays in place below what scrolls. */
  readonly footer?: ReactNode;
}

/** The frame of every page of the games. */
export function GamePage({ title, children, action, notice, footer }: GamePageProps) {
  return (
    <main aria-label={title} className={styles.page}>
      <header className={styles.bar}>
        <BackButton />
        <h1>
          <bdi>{title}</bdi>
        </h1>
        {action}
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: Keys scroll it also where nothing in it can be pressed. */}
      <div className={styles.body} tabIndex={0}>
        {children}
      </div>
      {notice && <div className={styles.notice}>{notice}</div>}
      {footer && <footer className={styles.footer}>{footer}</footer>}
    </main>
  );
}
