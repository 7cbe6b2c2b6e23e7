import refresh from '@material-symbols/svg-400/rounded/refresh.svg';
import { tr } from '../i18n/translations';
import { Icon } from './icon';
import styles from './refresh_button.module.css';

interface RefreshButtonProps {
  readonly isBusy: boolean;
  readonly onClick: () => void;
}

/** Asks the server anew, and turns until it has answered. */
export function RefreshButton({ isBusy, onClick }: RefreshButtonProps) {
  return (
    <button
      aria-busy={isBusy}
      aria-label={tr('store_refresh')}
      className={styles.refresh}
      disabled={isBusy}
      onClick={onClick}
      type="button"
    >
      <Icon src={refresh} />
    </button>
  );
}
