import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { direction } from '../../../i18n/direction';
import { BelowScreens } from '../../../ui/below_screens';
import { dialogs } from '../../../ui/dialogs';
import { navigation } from '../../../ui/navigation';
import styles from './live_strip.module.css';

interface LiveStripProps {
  readonly label: string;
  /** The others get nothing of it now. */
  readonly isMuted?: boolean;
  readonly children: ReactNode;
}

/**
 * Whoever is heard or seen, on the mic, in a call or by camera, sees it and can end it wherever they are
 * in the app, not only in the room.
 */
export const LiveStrip = observer(({ label, isMuted = false, children }: LiveStripProps) => {
  if (!isRoomCovered()) return null;
  return (
    <BelowScreens>
      <section
        aria-label={label}
        className={styles.strip}
        data-muted={isMuted}
        dir={direction.current}
      >
        {children}
      </section>
    </BelowScreens>
  );
});

/** A menu is too short a visit to move the screen for it. */
function isRoomCovered(): boolean {
  return (
    navigation.currentRoute !== '/RoomChatScr' || dialogs.open.some(({ kind }) => kind !== 'menu')
  );
}
