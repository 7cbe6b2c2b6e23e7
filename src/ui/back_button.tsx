import back from '@material-symbols/svg-400/rounded/arrow_back.svg';
import { tr } from '../i18n/translations';
import styles from './back_button.module.css';
import { IconButton } from './icon_button';
import { navigation } from './navigation';

interface BackButtonProps {
  /** Closes the screen where nothing else is said. */
  readonly onBack?: () => void;
}

/** The way out at the head of a page: not every phone has a key for it. */
export function BackButton({ onBack = () => navigation.back() }: BackButtonProps) {
  return (
    <IconButton icon={back} label={tr('menu_back')} className={styles.back} onClick={onBack} />
  );
}
