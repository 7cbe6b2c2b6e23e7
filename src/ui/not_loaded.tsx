import { tr } from '../i18n/translations';
import styles from './not_loaded.module.css';

interface NotLoadedProps {
  /** What is missing, and why if that is known. */
  readonly words: string;
  readonly onRetry: () => void;
}

/** In place of what a server should have told, or above what it told before. */
export function NotLoaded({ words, onRetry }: NotLoadedProps) {
  return (
    <p className={styles.failure} role="alert">
      {words}
      <button onClick={onRetry} type="button">
        {tr('retry')}
      </button>
    </p>
  );
}
