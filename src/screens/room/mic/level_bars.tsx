import { observer } from 'mobx-react-lite';
import { useRoom } from '../room_context';
import styles from './level_bars.module.css';

/** Each of the five bars is lit from its level on. */
const LEVELS = [12, 24, 36, 48, 60];

/** How loud somebody speaks, from 0 to 100. */
export function LevelBars({ level }: { readonly level: number }) {
  return (
    <span aria-hidden="true" className={styles.bars}>
      {LEVELS.map((lowest) => (
        <span data-lit={level >= lowest} key={lowest} />
      ))}
    </span>
  );
}

/** How loud the user speaks. Redrawn alone. */
export const OwnLevelBars = observer(() => <LevelBars level={useRoom().mic.micInputLevel} />);
