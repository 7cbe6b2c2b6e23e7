import styles from './awaited.module.css';
import { useWasAsked } from './keep_trying';
import { LoadingLines } from './loading';
import { NotLoaded } from './not_loaded';

interface AwaitedProps {
  readonly isOnWay: boolean;
  /** What is missing when it didn't come. */
  readonly words: string;
  readonly onRetry: () => void;
}

/** In place of what a server is still to tell. */
export function Awaited({ isOnWay, words, onRetry }: AwaitedProps) {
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
