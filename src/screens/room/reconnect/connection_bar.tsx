import { observer } from 'mobx-react-lite';
import { direction } from '../../../i18n/direction';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { roomConnection } from '../../../session/connection/room_connection';
import {
  type ConnectionStage,
  MAX_RECONNECT_ATTEMPTS,
} from '../../../session/connection/room_stay';
import { WrittenText } from '../../../ui/written_text';
import { useRoom } from '../room_context';
import styles from './connection_bar.module.css';

/** What the bar is titled in the stages that it shows in. */
const TITLES: Partial<Record<ConnectionStage, TranslationKey>> = {
  connecting: 'connect_to_room',
  waiting_approval: 'waiting_approval_title',
  waiting_network: 'room_connection_lost_title',
  reconnecting: 'room_connection_lost_title',
  reconnect_wait: 'room_connection_lost_title',
  reconnect_exhausted: 'room_connection_lost_title',
  elsewhere: 'room_elsewhere_title',
  // Who comes back may be refused; nothing more is tried without them.
  error: 'err_not_in_room',
};

/** Those in which nothing more happens by itself. */
const OVER: readonly ConnectionStage[] = ['reconnect_exhausted', 'elsewhere', 'error'];

/** Those that the user's word doesn't hurry. */
const NOT_RETRIED: readonly ConnectionStage[] = ['connecting', 'waiting_approval', 'elsewhere'];

/** Says why the room stands still, with the ways back and out. What was said can be read on. */
export const ConnectionBar = observer(() => {
  const { exit } = useRoom();
  const { stage, lastError } = roomConnection;
  const title = TITLES[stage];
  if (exit.leaving || !title) return null;
  // The connection is there; it is the server that lets nobody in.
  const isKeptOut = title === 'room_connection_lost_title' && lastError !== '';
  const isOver = OVER.includes(stage);
  const isOnWay = !isOver && lastError === '';
  return (
    <section aria-labelledby="connection_lost" className={styles.bar} dir={direction.current}>
      {!isOver && <span aria-hidden="true" className={styles.spinner} />}
      <div className={styles.words} data-long={lastError !== ''} role="status">
        <h2 id="connection_lost">{tr(isKeptOut ? 'err_not_in_room' : title)}</h2>
        <Details stage={stage} />
      </div>
      <div className={styles.ways} data-unasked>
        <button onClick={() => exit.giveUpConnection()} type="button">
          {tr(isOnWay ? 'room_reconnect_cancel' : 'leave_room')}
        </button>
        {stage === 'elsewhere' && (
          <button className={styles.main} onClick={() => roomConnection.comeBack()} type="button">
            {tr('room_continue_here')}
          </button>
        )}
        {!NOT_RETRIED.includes(stage) && (
          <button className={styles.main} onClick={() => roomConnection.retry()} type="button">
            {tr('retry')}
          </button>
        )}
      </div>
    </section>
  );
});

const Details = observer(({ stage }: { readonly stage: ConnectionStage }) => {
  if (stage === 'connecting') return null;
  if (stage === 'reconnect_exhausted') return <p>{tr('room_reconnect_over')}</p>;
  const { reconnectAttempt, lastError } = roomConnection;
  if (lastError) {
    return (
      <p>
        <WrittenText text={lastError} />
      </p>
    );
  }
  // The other page has ended: there is nothing more to say.
  if (OVER.includes(stage)) return null;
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
