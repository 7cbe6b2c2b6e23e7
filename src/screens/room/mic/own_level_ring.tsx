import { observer } from 'mobx-react-lite';
import { useRoom } from '../room_context';
import styles from './own_level_ring.module.css';

/**
 * A ring around the parent element that grows with the volume of the user's voice. A separate
 * component, because it re-renders often.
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
