import { observer } from 'mobx-react-lite';
import { useRoom } from '../room_context';
import styles from './own_level_ring.module.css';

/**
 * A ring that grows with the volume of the user's voice, around its parent element. A separate
 * component, as it renders often.
 */
export const OwnLevelRing = observer(() => {
  const { micInputLevel } = useRoom().mic;
  return (
    <span
      aria-hidden="true"
      className={styles.ring}
      style={{ transform: `scale(${1 + micInputLevel / 250})` }}
    />
  );
});
