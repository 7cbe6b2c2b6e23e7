/*
 * Shows its children once the room has a record, and loading lines while the first read is under
 * way. A failed read puts a notice with a retry above them, hidden while another read runs.
 */
import { observer } from 'mobx-react-lite';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { failureWords } from '../../remote/outcome';
import { LoadingLines } from '../../ui/loading';
import { NotLoaded } from '../../ui/not_loaded';
import styles from './cards.module.css';
import type { ManagedRoom } from './managed_room';

interface CardsProps {
  readonly room: ManagedRoom;
  readonly children: ReactNode;
}

/** Cards about the room itself, which is read anew whenever it may have changed. */
export const Cards = observer(({ room, children }: CardsProps) => {
  const { revision } = room;
  const [failure, setFailure] = useState('');
  // Also serves as the retry, so a later success clears the old failure.
  const read = useCallback(async () => {
    const outcome = await room.refresh();
    setFailure(outcome.status === 'done' ? '' : failureWords(outcome));
  }, [room]);
  // The revision is not used by the read; it is listed so that a change of it starts another one.
  useEffect(() => void read(), [read, revision]);
  return (
    <div aria-busy={room.isRefreshing} className={styles.cards}>
      {failure && !room.isRefreshing && <NotLoaded onRetry={read} words={failure} />}
      {!room.record && room.isRefreshing && <LoadingLines />}
      {room.record && children}
    </div>
  );
});
