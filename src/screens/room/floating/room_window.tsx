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
  /** Tells the windows of the room apart. */
  readonly name: string;
  readonly icon: string;
  readonly title: string;
  /** What the window is called by those who don't see its icon; otherwise its title. */
  readonly label?: string;
  /** How things stand, in a few words. */
  readonly status: ReactNode;
  /** It shows the user, or lets them be heard: they see that on other screens too. */
  readonly isLive?: boolean;
  /** Buttons that the head always has. */
  readonly actions?: ReactNode;
  /** Buttons that are in the content otherwise. */
  readonly foldedActions?: ReactNode;
  readonly children: ReactNode;
  /** Of what stands below the picture, in pixels. */
  readonly controlsHeight?: number;
}

/**
 * A camera or a call beside the conversation. Its head folds it into a bar, makes it fill the room,
 * and drags it about. Where there is no height for it beside the conversation, it can only fill the
 * room.
 */
export const RoomWindow = observer((props: RoomWindowProps) => {
  const { name, icon, title, label = title, status, children, controlsHeight = 0 } = props;
  const { windows } = useRoom();
  const { place, handle } = useDrag();
  const [isLarge, setLarge] = useState(false);
  useEffect(() => {
    windows.open(name, controlsHeight);
    return () => windows.forget(name);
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
  const hasRoom = windows.hasRoomFor(name);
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
          {hasRoom && !isLarge && (
            <HeadButton
              icon={isFolded ? down : up}
              label={tr(isFolded ? 'window_unfold' : 'window_fold')}
              onPress={() => (isFolded ? windows.unfold(name) : windows.fold())}
            />
          )}
          {!(hasRoom && isFolded) && (
            <HeadButton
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
            <HeadButton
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

interface HeadButtonProps {
  readonly icon: string;
  readonly label: string;
  readonly onPress: () => void;
  /** Of what the button turns on and off. */
  readonly isOn?: boolean;
  /** Ends something. */
  readonly isFinal?: boolean;
}

/** A button in the head of a window. */
export function HeadButton({ icon, label, onPress, isOn, isFinal }: HeadButtonProps) {
  return (
    <IconButton
      icon={icon}
      label={label}
      size={22}
      aria-pressed={isOn}
      data-final={isFinal}
      data-off={isOn === false}
      onClick={onPress}
      title={label}
    />
  );
}
