import type { ReactNode } from 'react';
import { BackButton } from '../../ui/back_button';
import styles from './game_page.module.css';

interface GamePageProps {
  readonly title: string;
  readonly children: ReactNode;
  /** A control shown next to the title. */
  readonly action?: ReactNode;
  /**
   * A message that overlaps the end of the content instead of pushing it up: if the board moved, the player might
   * tap the wrong cell.
   */
  readonly notice?: ReactNode;
  /** Controls that stay fixed below the scrolling content. */
  readonly footer?: ReactNode;
}

/** The layout of all game pages. */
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
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: lets the keyboard scroll pages without controls */}
      <div className={styles.body} tabIndex={0}>
        {children}
      </div>
      {notice && <div className={styles.notice}>{notice}</div>}
      {footer && <footer className={styles.footer}>{footer}</footer>}
    </main>
  );
}
