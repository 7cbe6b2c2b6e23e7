import { useEffect, useState } from 'react';
import styles from './awaited.module.css';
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
  // While it is asked for again and again, the page stands still.
  const [hasFailed, setHasFailed] = useState(false);
  useEffect(() => (isOnWay ? () => setHasFailed(true) : undefined), [isOnWay]);
  const isLoading = isOnWay && !hasFailed;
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
