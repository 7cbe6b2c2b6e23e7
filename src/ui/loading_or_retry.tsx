import { LoadingLines } from './loading';
import styles from './loading_or_retry.module.css';
import { NotLoaded } from './not_loaded';
import { useWasAsked } from './use_auto_retry';

interface LoadingOrRetryProps {
  readonly isOnWay: boolean;
  /** What is missing when it didn't come. */
  readonly words: string;
  readonly onRetry: () => void;
}

/** In place of what a server is still to tell. */
export function LoadingOrRetry({ isOnWay, words, onRetry }: LoadingOrRetryProps) {
  const isLoading = !useWasAsked(isOnWay);
  return (
    <div aria-busy={isOnWay} className={isLoading ? styles.waiting : styles.failure}>
      {isLoading ? (
        <LoadingLines />
      ) : (
        <NotLoaded isBusy={isOnWay} onRetry={onRetry} words={words} />
      )}
    </div>
  );
}
