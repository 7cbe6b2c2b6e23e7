import close from '@material-symbols/svg-400/rounded/close.svg';
import info from '@material-symbols/svg-400/rounded/info.svg';
import { tr } from '../../i18n/translations';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import styles from './message_bar.module.css';

interface MessageBarProps {
  readonly message: string;
  readonly onClose: () => void;
}

/** What a game has to tell, until the user has read it. */
export const MessageBar = ({ message, onClose }: MessageBarProps) => (
  <div role="status">
    {message && (
      <p className={styles.bar}>
        <Icon size={20} src={info} />
        <span className={styles.words}>{message}</span>
        <IconButton icon={close} label={tr('games_close_message')} size={20} onClick={onClose} />
      </p>
    )}
  </div>
);
