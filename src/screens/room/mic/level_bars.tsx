import { observer } from 'mobx-react-lite';
import { useRoom } from '../room_context';
import styles from './level_bars.module.css';

/** The minimum level at which each of the five bars lights up. */
const LEVELS = [12, 24, 36, 48, 60];

/** Bars that show how loudly somebody is speaking. `level` is between 0 and 100. */
export function LevelBars({ level }: { readonly level: number }) {
  return (
    <span aria-hidden="true" className={styles.bars}>
      {LEVELS.map((lowest) => (
        <span data-lit={level >= lowest} key={lowest} />
      ))}
    </span>
  );
}

/** Bars that show how loudly the user is speaking. A separate component, because it re-renders often. */
export const OwnLevelBars = observer(() => <LevelBars level={useRoom().mic.micInputLevel} />);
