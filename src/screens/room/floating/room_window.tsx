import restore from '@material-symbols/svg-400/rounded/close_fullscreen.svg';
import down from '@material-symbols/svg-400/rounded/keyboard_arrow_down.svg';
import up from '@material-symbols/svg-400/rounded/keyboard_arrow_up.svg';
import enlarge from '@material-symbols/svg-400/rounded/open_in_full.svg';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import { direction } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import { onBack } from '../../../ui/back';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { Name } from '../../../ui/name';
import { useRoom } from '../room_context';
import { Floating } from './floating';
import { goToRoom } from './go_to_room';
import { LiveStrip } from './live_strip';
import styles from './room_window.module.css';
import { useDrag } from './use_drag';

interface RoomWindowProps {
  /** Identifies the window among the room's windows. */
  readonly name: string;
  readonly icon: string;
  readonly title: string;
  /** The window's name for screen reader users, who don't see its icon; by default, its title. */
  readonly label?: string;
  /** The current state, in a few words. */
  readonly status: ReactNode;
  /**
   * Whether other people can see or hear the user through this window. If so, a strip on other
   * screens reminds the user.
   */
  readonly isLive?: boolean;
  /** Buttons that are always in the header. */
  readonly actions?: ReactNode;
  /** Buttons from the content that are shown in the header while the content is hidden. */
  readonly foldedActions?: ReactNode;
  readonly children: ReactNode;
  /** The height of the controls below the picture, in pixels. */
  readonly controlsHeight?: number;
}

/**
 * A window with a camera or a call, shown beside the chat. From its header, the user can fold it
 * into a bar, enlarge it to fill the room, and drag it. If there isn't enough height beside the
 * chat, the window stays folded unless it fills the room.
 */
export const RoomWindow = observer((props: RoomWindowProps) => {
  const { name, icon, title, label = title, status, children, controlsHeight = 0 } = props;
  const { windows } = useRoom();
  const { place, handle } = useDrag();
  const [isLarge, setLarge] = useState(false);
  useEffect(() => {
    windows.open(name, controlsHeight);
    return () => windows.close(name);
  }, [windows, name, controlsHeight]);
  useEffect(() => (isLarge ? onBack(() => setLarge(false)) : undefined), [isLarge]);

  const heading = (
    <>
      <Icon size={22} src={icon} />
      <span className={styles.text}>
        <Name>{title}</Name>
        <small role="status">{status}</small>
      </span>
    </>
  );
  const isFolded = !windows.isUnfolded(name) && !isLarge;
  const hasSpace = windows.hasSpaceFor(name);
  return (
    <Floating place={isLarge ? null : place}>
      <section
        aria-label={label}
        className={styles.window}
        data-folded={isFolded}
        data-large={isLarge}
        dir={direction.current}
        style={{ '--controls': `${controlsHeight}px` } as CSSProperties}
      >
        <header className={styles.head} {...(isLarge ? undefined : handle)}>
          {heading}
          {isFolded && <span className={styles.foldedActions}>{props.foldedActions}</span>}
          {hasSpace && !isLarge && (
            <WindowHeaderButton
              icon={isFolded ? down : up}
              label={tr(isFolded ? 'window_unfold' : 'window_fold')}
              onPress={() => (isFolded ? windows.unfold(name) : windows.foldAll())}
            />
          )}
          {!(hasSpace && isFolded) && (
            <WindowHeaderButton
              icon={isLarge ? restore : enlarge}
              label={tr(isLarge ? 'camera_default_size' : 'window_enlarge')}
              onPress={() => setLarge(!isLarge)}
            />
          )}
          {props.actions}
        </header>
        {!isFolded && children}
      </section>
      {props.isLive && (
        <LiveStrip isKnown label={label}>
          <div className={styles.strip}>
            {heading}
            <WindowHeaderButton
              icon={enlarge}
              label={tr('window_enlarge')}
              onPress={() => void goToRoom(() => setLarge(true))}
            />
            {props.foldedActions}
            {props.actions}
          </div>
        </LiveStrip>
      )}
    </Floating>
  );
});

interface WindowHeaderButtonProps {
  readonly icon: string;
  readonly label: string;
  readonly onPress: () => void;
  /** For toggle buttons: whether the feature is on. */
  readonly isOn?: boolean;
  /** Whether the button ends a call or closes a camera. */
  readonly isDestructive?: boolean;
}

/** A button in the header of a window. */
export function WindowHeaderButton({
  icon,
  label,
  onPress,
  isOn,
  isDestructive,
}: WindowHeaderButtonProps) {
  return (
    <IconButton
      icon={icon}
      label={label}
      size={22}
      aria-pressed={isOn}
      data-final={isDestructive}
      data-off={isOn === false}
      onClick={onPress}
      title={label}
    />
  );
}
