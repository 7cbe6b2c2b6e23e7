import type { ReactNode } from 'react';
import { BackButton } from '../../ui/back_button';
import { navigation } from '../../ui/navigation';
import styles from './game_page.module.css';
import { gamePages } from './game_pages';

interface GamePageProps {
  readonly title: string;
  readonly children: ReactNode;
  /** Beside the title. */
  readonly action?: ReactNode;
  /** Stays in place below what scrolls. */
  readonly footer?: ReactNode;
}

/** The frame of every page of the games. Its arrow does what the phone's back key does. */
export function GamePage({ title, children, action, footer }: GamePageProps) {
  const goBack = () => {
    const page = gamePages.open.at(-1);
    if (page) page.close();
    else navigation.back();
  };
  return (
    <main aria-label={title} className={styles.page}>
      <header className={styles.bar}>
        <BackButton onBack={goBack} />
        <h1>
          <bdi>{title}</bdi>
        </h1>
        {action}
      </header>
      <div className={styles.body}>{children}</div>
      {footer && <footer className={styles.footer}>{footer}</footer>}
    </main>
  );
}
