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

interface News {
  readonly title: TranslationKey;
  /** In the room's words, or the app's. */
  readonly words?: string;
  readonly attempts?: number;
  /** What the user can do about it. */
  readonly way?: TranslationKey;
  /** Nothing more happens by itself. */
  readonly isOver?: boolean;
}

/**
 * Says why the room stands still, with the ways back and out. What was said can be read on. Of a region that comes up
 * together with its words a screen reader says nothing: so it is always there.
 */
export const ConnectionBar = observer(() => {
  const { exit } = useRoom();
  const news = exit.leaving ? undefined : newsOf(model.room.joinState);
  return (
    <section
      aria-labelledby="connection_lost"
      className={news && styles.bar}
      dir={direction.current}
    >
      {news && !news.isOver && <span aria-hidden="true" className={styles.spinner} />}
      <div className={styles.words} data-long={!!news?.words} role="status">
        {news && <Words {...news} />}
      </div>
      {news && <Ways {...news} />}
    </section>
  );
});

const Words = ({ title, words, attempts }: News) => (
  <>
    <h2 id="connection_lost">{tr(title)}</h2>
    {words && (
      <p>
        <WrittenText text={words} />
      </p>
    )}
    {attempts && <Attempts count={attempts} />}
  </>
);

const Ways = observer(({ words, way, isOver }: News) => {
  const { exit } = useRoom();
  const isOnWay = !isOver && !words;
  return (
    <div className={styles.ways} data-unasked>
      <button onClick={() => exit.giveUpConnection()} type="button">
        {tr(isOnWay ? 'room_reconnect_cancel' : 'leave_room')}
      </button>
      {way && (
        <button className={styles.main} onClick={() => roomConnection.retry()} type="button">
          {tr(way)}
        </button>
      )}
    </div>
  );
});

/** Undefined where there is nothing to say, or where another place says it. */
function newsOf(joinState: JoinState): News | undefined {
  switch (joinState.kind) {
    case 'outside':
    case 'entering':
    case 'inside':
    case 'leaving':
      return undefined;
    case 'at the door':
      return { title: 'waiting_approval_title', words: joinState.words };
    case 'cut off':
      return newsOfOutage(joinState);
    case 'out': {
      const words = reasonText(joinState.reason);
      if (model.room.isRemoved) return undefined;
      return isElsewhere(joinState) && words
        ? { title: 'room_elsewhere_title', words, way: 'room_continue_here', isOver: true }
        : { title: 'err_not_in_room', words, way: 'retry', isOver: true };
    }
    default:
      return joinState satisfies never;
  }
}

function newsOfOutage({ now, attempts, words }: CutOff): News {
  const title = 'room_connection_lost_title';
  if (now === 'returning') return { title: 'connect_to_room' };
  if (now === 'given up') {
    return { title, words: tr('room_reconnect_over'), way: 'retry', isOver: true };
  }
  // The connection is there; it is the server that lets nobody in.
  if (words) return { title: 'err_not_in_room', words, way: 'retry' };
  return { title, attempts: Math.max(attempts, 1), way: 'retry' };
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
