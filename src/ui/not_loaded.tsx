import { observer } from 'mobx-react-lite';
import { tr } from '../i18n/translations';
import styles from './not_loaded.module.css';
import { useAutoRetry } from './use_auto_retry';

interface NotLoadedProps {
  /** What is missing, and why if that is known. */
  readonly words: string;
  readonly onRetry: () => void;
  /** Whether it is being asked for again. */
  readonly isBusy?: boolean;
}

/** In place of what a server should have told, or above what it told before. It is asked for again by itself, too. */
export const NotLoaded = observer(({ words, onRetry, isBusy = false }: NotLoadedProps) => {
  useAutoRetry(true, onRetry);
  return (
    <p className={styles.failure} role="status">
      {words}
      <button aria-busy={isBusy} onClick={onRetry} type="button">
        {tr('retry')}
      </button>
    </p>
  );
});
