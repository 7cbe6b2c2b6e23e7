import refresh from '@material-symbols/svg-400/rounded/refresh.svg';
import { tr } from '../i18n/translations';
import { IconButton } from './icon_button';
import styles from './refresh_button.module.css';

interface RefreshButtonProps {
  readonly isBusy: boolean;
  readonly onClick: () => void;
  readonly className?: string | undefined;
  /** The size of the icon in pixels. */
  readonly size?: number;
}

/** A button that reloads data. Its icon rotates until the server has replied. */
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
