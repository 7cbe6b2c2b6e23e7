import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { direction } from '../../../i18n/direction';
import { BelowScreens } from '../../../ui/below_screens';
import { dialogs } from '../../../ui/dialogs';
import { Icon } from '../../../ui/icon';
import { navigation } from '../../../ui/navigation';
import styles from './live_strip.module.css';

interface StripProps {
  readonly label: string;
  /** Held is what the others get nothing of now. */
  readonly tone?: 'live' | 'held' | 'news';
  /** The user has heard of it when it began: the strip itself is only there to be found. */
  readonly isKnown?: boolean;
  readonly children: ReactNode;
}

/** A line below all screens, with what the user has to know wherever they are in the app. */
export const Strip = observer(({ label, tone = 'live', isKnown, children }: StripProps) => (
  <BelowScreens>
    <section
      aria-label={label}
      aria-live={isKnown ? 'off' : undefined}
      className={styles.strip}
      data-tone={tone}
      data-unasked
      dir={direction.current}
    >
      {children}
    </section>
  </BelowScreens>
));

/**
 * What the room itself shows while it is in sight: that the user is heard or seen, on the mic, in a call or by
 * camera, which they can end here, and that somebody writes to them or waits at the door.
 */
export const LiveStrip = observer((props: StripProps) => isRoomCovered() && <Strip {...props} />);

interface StripWayProps {
  readonly icon: string;
  readonly news: string;
  readonly onTap: () => void;
}

/** What a strip tells, as the way there. */
export const StripWay = ({ icon, news, onTap }: StripWayProps) => (
  <button className={styles.button} onClick={onTap} type="button">
    <Icon size={20} src={icon} />
    {news}
  </button>
);

/** A menu is too short a visit to move the screen for it. */
function isRoomCovered(): boolean {
  return (
    navigation.currentRoute !== '/RoomChatScr' || dialogs.open.some(({ kind }) => kind !== 'menu')
  );
}
