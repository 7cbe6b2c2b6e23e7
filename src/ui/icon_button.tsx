import type { ComponentProps, ReactElement } from 'react';
import { Icon } from './icon';
import styles from './icon_button.module.css';

interface IconButtonProps extends Omit<ComponentProps<'button'>, 'type' | 'children'> {
  /** The outline of a symbol, or a picture of another kind. */
  readonly icon: string | ReactElement;
  /** What it does, for those who don't see the picture. */
  readonly label: string;
  /** Of the picture, in pixels. */
  readonly size?: number;
}

/** A picture to tap on, large enough for a thumb. A screen's own styles count more than these. */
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
