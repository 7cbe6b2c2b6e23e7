import { observer } from 'mobx-react-lite';
import { useRoom } from '../room_context';
import styles from './own_level.module.css';

/** A ring that grows with the user's voice, around what it is put into. Redrawn alone. */
export const OwnLevel = observer(() => {
  const { micInputLevel } = useRoom().mic;
  return (
    <span
      aria-hidden="true"
      className={styles.ring}
      style={{ transform: `scale(${1 + micInputLevel / 250})` }}
    />
  );
});
