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
  /** 'held' means that the user is on the mic, but muted or not heard. */
  readonly tone?: 'live' | 'held' | 'news';
  /**
   * Whether the user already knows what the strip says. If so, screen readers don't announce it when
   * it appears.
   */
  readonly isKnown?: boolean;
  readonly children: ReactNode;
}

/** A bar at the bottom of all screens, for things that the user must know anywhere in the app. */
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
 * A strip that is shown while something covers the room's own screen. It tells the user what they
 * would see there: that they can be heard or seen (on the mic, in a call or on camera), with buttons
 * to end this, or that somebody has written to them or is waiting at the door.
 */
export const LiveStrip = observer((props: StripProps) => isRoomCovered() && <Strip {...props} />);

interface StripButtonProps {
  readonly icon: string;
  readonly text: string;
  readonly onTap: () => void;
}

/** The text of a strip, as a button that opens what the text is about. */
export const StripButton = ({ icon, text, onTap }: StripButtonProps) => (
  <button className={styles.button} onClick={onTap} type="button">
    <Icon size={20} src={icon} />
    {text}
  </button>
);

/**
 * Whether another screen or a dialog covers the room. Menus don't count, since they are open too
 * briefly to shift the screen for a strip.
 */
function isRoomCovered(): boolean {
  return (
    navigation.currentRoute !== '/RoomChatScr' || dialogs.open.some(({ kind }) => kind !== 'menu')
  );
}
