import { observer } from 'mobx-react-lite';
import { tr } from '../i18n/translations';
import styles from './load_failure.module.css';
import { useAutoRetry } from './use_auto_retry';

interface LoadFailureProps {
  /** The error message: what is missing and, if known, why. */
  readonly errorMessage: string;
  readonly onRetry: () => void;
  /** Whether a retry is in progress. */
  readonly isBusy?: boolean;
}

/** Shown in place of data that failed to load, or above outdated data. Also retries automatically. */
export const LoadFailure = observer(
  ({ errorMessage, onRetry, isBusy = false }: LoadFailureProps) => {
    useAutoRetry(true, onRetry);
    return (
      <p className={styles.failure} role="status">
        {errorMessage}
        <button aria-busy={isBusy} onClick={onRetry} type="button">
          {tr('retry')}
        </button>
      </p>
    );
  },
);
