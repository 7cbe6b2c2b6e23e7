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
  /** 'held': the user's voice or picture reaches nobody at the moment. */
  readonly tone?: 'live' | 'held' | 'news';
  /** Whether the user already knows: then screen readers don't announce the strip when it appears. */
  readonly isKnown?: boolean;
  readonly children: ReactNode;
}

/** A bar below all screens, for what the user has to know anywhere in the app. */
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
 * A strip for what the room's own screen shows otherwise: that the user can be heard or seen, on the
 * mic, in a call or by camera, which they can end here, and that somebody has written to them or
 * waits at the door.
 */
export const LiveStrip = observer((props: StripProps) => isRoomCovered() && <Strip {...props} />);

interface StripButtonProps {
  readonly icon: string;
  readonly text: string;
  readonly onTap: () => void;
}

/** The text of a strip, as a button that leads to what it is about. */
export const StripButton = ({ icon, text, onTap }: StripButtonProps) => (
  <button className={styles.button} onClick={onTap} type="button">
    <Icon size={20} src={icon} />
    {text}
  </button>
);

/**
 * Whether another screen or a dialog covers the room. Menus don't count: they are open too briefly to
 * move the screen for the strip.
 */
function isRoomCovered(): boolean {
  return (
    navigation.currentRoute !== '/RoomChatScr' || dialogs.open.some(({ kind }) => kind !== 'menu')
  );
}
