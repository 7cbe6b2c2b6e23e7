import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { direction } from '../../../i18n/direction';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { type CutOff, isElsewhere, type JoinState } from '../../../model/join_state';
import { model } from '../../../model/model';
import { roomConnection } from '../../../session/connection/room_connection';
import { MAX_RECONNECT_ATTEMPTS } from '../../../session/connection/room_stay';
import { reasonText } from '../../../session/removal_text';
import { WrittenText } from '../../../ui/written_text';
import { useRoom } from '../room_context';
import styles from './connection_bar.module.css';

interface ConnectionStatus {
  readonly title: TranslationKey;
  /** A message from the server or the app. */
  readonly details?: string;
  readonly attempts?: number;
  /** The label of the button for trying again or continuing. */
  readonly action?: TranslationKey;
  /** Whether nothing more will happen until the user does something. */
  readonly isOver?: boolean;
}

/**
 * Shows why the room is not connected, with buttons to reconnect and to leave; the chat can still be
 * read. The element is always rendered, because screen readers don't announce a live region that
 * appears together with its text.
 */
export const ConnectionBar = observer(() => {
  const { exit } = useRoom();
  const status = exit.isLeaving ? undefined : statusOf(model.room.joinState);
  return (
    <section
      aria-labelledby="connection_lost"
      className={status && styles.bar}
      dir={direction.current}
    >
      {status && !status.isOver && <span aria-hidden="true" className={styles.spinner} />}
      <div className={styles.text} data-long={!!status?.details} role="status">
        {status && <StatusText {...status} />}
      </div>
      {status && <StatusActions {...status} />}
    </section>
  );
});

const StatusText = ({ title, details, attempts }: ConnectionStatus) => (
  <>
    <h2 id="connection_lost">{tr(title)}</h2>
    {details && (
      <p>
        <WrittenText text={details} />
      </p>
    )}
    {attempts && <Attempts count={attempts} />}
  </>
);

const StatusActions = observer(({ details, action, isOver }: ConnectionStatus) => {
  const { exit } = useRoom();
  const isReconnecting = !isOver && !details;
  return (
    <div className={styles.actions} data-unasked>
      <button onClick={() => exit.giveUpConnection()} type="button">
        {tr(isReconnecting ? 'room_reconnect_cancel' : 'leave_room')}
      </button>
      {action && (
        <button className={styles.main} onClick={() => roomConnection.retry()} type="button">
          {tr(action)}
        </button>
      )}
    </div>
  );
});

/** The status to show; undefined if there is none, or if another component shows it. */
function statusOf(joinState: JoinState): ConnectionStatus | undefined {
  switch (joinState.kind) {
    case 'outside':
    case 'entering':
    case 'inside':
    case 'leaving':
      return undefined;
    case 'at the door':
      return { title: 'waiting_approval_title', details: joinState.message };
    case 'cut off':
      return outageStatus(joinState);
    case 'out': {
      const text = reasonText(joinState.reason);
      if (model.room.isRemoved) return undefined;
      return isElsewhere(joinState) && text
        ? {
            title: 'room_elsewhere_title',
            details: text,
            action: 'room_continue_here',
            isOver: true,
          }
        : { title: 'err_not_in_room', details: text, action: 'retry', isOver: true };
    }
    default:
      return joinState satisfies never;
  }
}

function outageStatus({ phase, attempts, message }: CutOff): ConnectionStatus {
  const title = 'room_connection_lost_title';
  if (phase === 'returning') return { title: 'connect_to_room' };
  if (phase === 'given up') {
    return { title, details: tr('room_reconnect_over'), action: 'retry', isOver: true };
  }
  // The connection works, but the server doesn't let anybody in.
  if (message) return { title: 'err_not_in_room', details: message, action: 'retry' };
  return { title, attempts: Math.max(attempts, 1), action: 'retry' };
}

function Attempts({ count }: { readonly count: number }): ReactNode {
  return (
    <p aria-live="off">
      {`${tr('room_reconnect_attempt')} : `}
      <bdi dir="ltr">
        {count}/{MAX_RECONNECT_ATTEMPTS}
      </bdi>
    </p>
  );
}
