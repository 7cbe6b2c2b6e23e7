import { LoadingLines } from './loading';
import styles from './loading_or_retry.module.css';
import { NotLoaded } from './not_loaded';
import { useWasAsked } from './use_auto_retry';

interface LoadingOrRetryProps {
  readonly isOnWay: boolean;
  /** The error message if loading fails. */
  readonly words: string;
  readonly onRetry: () => void;
}

/** Replaces data that is still loading or that failed to load. */
export function LoadingOrRetry({ isOnWay, words, onRetry }: LoadingOrRetryProps) {
  const isFirstLoad = !useWasAsked(isOnWay);
  return (
    <div aria-busy={isOnWay} className={isFirstLoad ? styles.waiting : styles.failure}>
      {isFirstLoad ? (
        <LoadingLines />
      ) : (
        <NotLoaded isBusy={isOnWay} onRetry={onRetry} words={words} />
      )}
    </div>
  );
}
