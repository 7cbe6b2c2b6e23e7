import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { roomConnection } from '../../../session/connection/room_connection';
import {
  type ConnectionStage,
  MAX_RECONNECT_ATTEMPTS,
} from '../../../session/connection/room_stay';
import { useRoom } from '../room_context';
import styles from './reconnect_overlay.module.css';

const LOST: readonly ConnectionStage[] = [
  'waiting_network',
  'reconnecting',
  'reconnect_wait',
  'reconnect_exhausted',
];

/** Lies over the room while its connection is being restored, and offers to give up. */
export const ReconnectOverlay = observer(() => {
  const { exit } = useRoom();
  const { stage, reconnectAttempt, lastError } = roomConnection;
  // Who comes back may be refused; then nothing heals any more.
  const isRefused = stage === 'error';
  if (exit.leaving || (!isRefused && !LOST.includes(stage))) return null;
  const attempt = Math.min(Math.max(reconnectAttempt, 1), MAX_RECONNECT_ATTEMPTS);
  return (
    <div className={styles.overlay}>
      <section aria-labelledby="connection_lost" className={styles.card} role="alertdialog">
        {!isRefused && <span aria-hidden="true" className={styles.spinner} />}
        <h2 id="connection_lost">{tr('room_connection_lost_title')}</h2>
        {isRefused ? (
          <p dir="auto">{lastError}</p>
        ) : (
          <p>
            {`${tr('room_reconnect_attempt')} : `}
            <bdi dir="ltr">
              {attempt}/{MAX_RECONNECT_ATTEMPTS}
            </bdi>
          </p>
        )}
        <button onClick={() => exit.leaveRoomAndGoHome()} type="button">
          {tr(isRefused ? 'leave_room' : 'room_reconnect_cancel')}
        </button>
      </section>
    </div>
  );
});
