import { observer } from 'mobx-react-lite';
import { tr } from '../i18n/translations';
import styles from './not_loaded.module.css';
import { useAutoRetry } from './use_auto_retry';

interface LoadFailureProps {
  /** The error message: what is missing and, if known, why. */
  readonly words: string;
  readonly onRetry: () => void;
  /** Whether it is being requested again. */
  readonly isBusy?: boolean;
}

/** Shown in place of data that failed to load, or above outdated data. Also retries automatically. */
export const NotLoaded = observer(({ words, onRetry, isBusy = false }: LoadFailureProps) => {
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
