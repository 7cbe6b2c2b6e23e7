import close from '@material-symbols/svg-400/rounded/close.svg';
import info from '@material-symbols/svg-400/rounded/info.svg';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { tr } from '../../i18n/translations';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { useIsScreenVisible } from '../../ui/screen_visibility';
import { afterTap } from '../../ui/tap_tracking';
import type { GameNotice } from './game_notice';
import styles from './message_bar.module.css';

/**
 * How long news stays visible: long enough to read, but no longer, because it covers controls that the user may
 * need.
 */
const NEWS_MS = 5000;

/** Shows the current message about the room's games. */
export const MessageBar = observer(({ notice }: { readonly notice: GameNotice }) => {
  const { current, text } = notice;
  const isInFront = useIsScreenVisible();
  useEffect(() => {
    if (!current.isNews || !isInFront) return;
    const hide = () => notice.current === current && notice.hide();
    const timer = setTimeout(() => afterTap(hide), NEWS_MS);
    return () => clearTimeout(timer);
  }, [notice, current, isInFront]);
  return (
    <div data-unasked role="status">
      {text && (
        <p className={styles.bar}>
          <Icon size={20} src={info} />
          <span className={styles.text}>{text}</span>
          <IconButton
            icon={close}
            label={tr('games_close_message')}
            size={20}
            onClick={() => notice.hide()}
          />
        </p>
      )}
    </div>
  );
});
