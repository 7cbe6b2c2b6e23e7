import refresh from '@material-symbols/svg-400/rounded/refresh.svg';
import { tr } from '../i18n/translations';
import { IconButton } from './icon_button';
import styles from './refresh_button.module.css';

interface RefreshButtonProps {
  readonly isBusy: boolean;
  readonly onClick: () => void;
  readonly className?: string | undefined;
  /** Of the picture, in pixels. */
  readonly size?: number;
}

/** Asks the server anew, and turns until it has answered. */
export function RefreshButton({ isBusy, className = '', ...button }: RefreshButtonProps) {
  return (
    <IconButton
      {...button}
      aria-busy={isBusy}
      className={`${styles.refresh} ${className}`}
      disabled={isBusy}
      icon={refresh}
      label={tr('store_refresh')}
    />
  );
}
