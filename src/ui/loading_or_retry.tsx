import { LoadFailure } from './load_failure';
import { LoadingLines } from './loading';
import styles from './loading_or_retry.module.css';
import { useFirstLoadFinished } from './use_auto_retry';

interface LoadingOrRetryProps {
  readonly isLoading: boolean;
  /** The error message if loading fails. */
  readonly errorMessage: string;
  readonly onRetry: () => void;
}

/** Displayed in place of data that is still loading or that failed to load. */
export function LoadingOrRetry({ isLoading, errorMessage, onRetry }: LoadingOrRetryProps) {
  const isFirstLoad = !useFirstLoadFinished(isLoading);
  return (
    <div aria-busy={isLoading} className={isFirstLoad ? styles.waiting : styles.failure}>
      {isFirstLoad ? (
        <LoadingLines />
      ) : (
        <LoadFailure isBusy={isLoading} onRetry={onRetry} errorMessage={errorMessage} />
      )}
    </div>
  );
}
