import { observer } from 'mobx-react-lite';
import { useRoom } from '../room_context';
import styles from './level_bars.module.css';

/** The levels from which each of the five bars is lit. */
const LEVELS = [12, 24, 36, 48, 60];

/** How loudly somebody is speaking, from 0 to 100. */
export function LevelBars({ level }: { readonly level: number }) {
  return (
    <span aria-hidden="true" className={styles.bars}>
      {LEVELS.map((lowest) => (
        <span data-lit={level >= lowest} key={lowest} />
      ))}
    </span>
  );
}

/** How loudly the user is speaking. A separate component, as it renders often. */
export const OwnLevelBars = observer(() => <LevelBars level={useRoom().mic.micInputLevel} />);
