import { observer } from 'mobx-react-lite';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { roomConnection } from '../../../session/connection/room_connection';
import {
  type ConnectionStage,
  MAX_RECONNECT_ATTEMPTS,
} from '../../../session/connection/room_stay';
import { useRoom } from '../room_context';
import styles from './reconnect_overlay.module.css';

/** What the overlay is titled in the stages that it covers the room in. */
const TITLES: Partial<Record<ConnectionStage, TranslationKey>> = {
  connecting: 'connect_to_room',
  waiting_network: 'room_connection_lost_title',
  reconnecting: 'room_connection_lost_title',
  reconnect_wait: 'room_connection_lost_title',
  reconnect_exhausted: 'room_connection_lost_title',
  elsewhere: 'room_elsewhere_title',
  // Who comes back may be refused, or not get through; nothing more is tried without them.
  error: 'room_connection_lost_title',
};

/**
 * Lies over the room while the user is not in it, with the ways back and out. From a private
 * conversation it keeps aside while the connection is restored: what is written there can wait.
 */
export const ReconnectOverlay = observer(() => {
  const { exit } = useRoom();
  const { stage } = roomConnection;
  const title = TITLES[stage];
  if (exit.leaving || !title) return null;
  const isOver = stage === 'elsewhere' || stage === 'error';
  const isAside = !isOver && model.room.openPeer !== '';
  return (
    <div className={isAside ? `${styles.overlay} ${styles.aside}` : styles.overlay}>
      <section
        aria-labelledby="connection_lost"
        className={styles.card}
        role={isAside ? 'region' : 'alertdialog'}
      >
        {!isOver && <span aria-hidden="true" className={styles.spinner} />}
        <h2 id="connection_lost">{tr(title)}</h2>
        {isOver && <p dir="auto">{roomConnection.lastError}</p>}
        {!isOver && !isAside && stage !== 'connecting' && <Attempt />}
        {stage === 'elsewhere' && (
          <button className={styles.main} onClick={() => roomConnection.bringHere()} type="button">
            {tr('room_continue_here')}
          </button>
        )}
        {stage === 'error' && (
          <button className={styles.main} onClick={() => roomConnection.enter()} type="button">
            {tr('retry')}
          </button>
        )}
        <button onClick={() => exit.giveUpConnection()} type="button">
          {tr(isOver ? 'leave_room' : 'room_reconnect_cancel')}
        </button>
      </section>
    </div>
  );
});

const Attempt = observer(() => {
  const { reconnectAttempt } = roomConnection;
  const attempt = Math.min(Math.max(reconnectAttempt, 1), MAX_RECONNECT_ATTEMPTS);
  return (
    <p>
      {`${tr('room_reconnect_attempt')} : `}
      <bdi dir="ltr">
        {attempt}/{MAX_RECONNECT_ATTEMPTS}
      </bdi>
    </p>
  );
});
