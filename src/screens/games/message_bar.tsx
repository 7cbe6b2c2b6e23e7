import close from '@material-symbols/svg-400/rounded/close.svg';
import info from '@material-symbols/svg-400/rounded/info.svg';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { tr } from '../../i18n/translations';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { useIsScreenVisible } from '../../ui/screen_visibility';
import { afterTap } from '../../ui/tapping';
import styles from './message_bar.module.css';
import type { RoomGames } from './room_games';

/** Long enough to read it. It lies over what one may need next. */
const NEWS_MS = 5000;

/** What the room's games have to tell. */
export const MessageBar = observer(({ games }: { readonly games: RoomGames }) => {
  const { notice, message } = games;
  const isInFront = useIsScreenVisible();
  useEffect(() => {
    if (!notice.isNews || !isInFront) return;
    const hide = () => games.notice === notice && games.showMessage('');
    const timer = setTimeout(() => afterTap(hide), NEWS_MS);
    return () => clearTimeout(timer);
  }, [games, notice, isInFront]);
  return (
    <div data-unasked role="status">
      {message && (
        <p className={styles.bar}>
          <Icon size={20} src={info} />
          <span className={styles.words}>{message}</span>
          <IconButton
            icon={close}
            label={tr('games_close_message')}
            size={20}
            onClick={() => games.showMessage('')}
          />
        </p>
      )}
    </div>
  );
});
