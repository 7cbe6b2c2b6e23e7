import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect } from 'react';
import { tr } from '../../i18n/translations';
import { failureWords } from '../../session/requests';
import { showFailure } from '../../ui/snack_bars';
import styles from './cards.module.css';
import type { ManagedRoom } from './managed_room';

interface CardsProps {
  readonly room: ManagedRoom;
  readonly children: ReactNode;
}

/** Cards about the room itself, which is read anew whenever it may have changed. */
export const Cards = observer(({ room, children }: CardsProps) => {
  const { revision } = room;
  useEffect(() => {
    void room.refresh().then((outcome) => {
      if (outcome.status !== 'done') showFailure(tr('owner_title'), failureWords(outcome));
    });
  }, [room, revision]);
  return (
    <div aria-busy={room.isReading} className={styles.cards}>
      {children}
    </div>
  );
});
