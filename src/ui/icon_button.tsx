import type { ComponentProps, ReactElement } from 'react';
import { Icon } from './icon';
import styles from './icon_button.module.css';

interface IconButtonProps extends Omit<ComponentProps<'button'>, 'type' | 'children'> {
  /** The outline of an icon, as in `Icon`, or an image element. */
  readonly icon: string | ReactElement;
  /** The label for screen readers. */
  readonly label: string;
  /** The size of the icon in pixels. */
  readonly size?: number;
}

/** An icon button that is large enough for a thumb. Styles from `className` override the default ones. */
export function IconButton({ icon, label, size, className = '', ...button }: IconButtonProps) {
  return (
    <button
      {...button}
      aria-label={label}
      className={`${styles.button} ${className}`}
      type="button"
    >
      {typeof icon === 'string' ? <Icon size={size} src={icon} /> : icon}
    </button>
  );
}
