import refresh from '@material-symbols/svg-400/rounded/refresh.svg';
import { tr } from '../i18n/translations';
import { IconButton } from './icon_button';
import styles from './refresh_button.module.css';

interface RefreshButtonProps {
  readonly isBusy: boolean;
  readonly onClick: () => void;
}

/** Asks the server anew, and turns until it has answered. */
export function RefreshButton({ isBusy, onClick }: RefreshButtonProps) {
  return (
    <IconButton
      aria-busy={isBusy}
      className={styles.refresh}
      disabled={isBusy}
      icon={refresh}
      label={tr('store_refresh')}
      onClick={onClick}
    />
  );
}
