import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { removalText } from '../../../session/removal_text';
import { MainButton } from '../../../ui/main_button';
import { useRoom } from '../room_context';
import styles from './removed_bar.module.css';

/** Replaces the input bar after the user has been removed from the room. They can still read the chat. */
export const RemovedBar = observer(() => {
  const { exit } = useRoom();
  return (
    <div className={styles.bar} data-unasked role="status">
      <p>{removalText()}</p>
      <MainButton onClick={() => exit.confirmAndLeaveRoom()}>{tr('leave_room')}</MainButton>
    </div>
  );
});
