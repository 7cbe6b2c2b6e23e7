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
  return (
    <div aria-busy={isOnWay} className={isOnWay ? styles.waiting : styles.failure}>
      {isOnWay ? <LoadingLines /> : <NotLoaded onRetry={onRetry} words={words} />}
    </div>
  );
}
