import type { ComponentProps } from 'react';
import { Icon } from './icon';
import styles from './main_button.module.css';

interface MainButtonProps extends ComponentProps<'button'> {
  /** The address of an SVG picture of one colour. */
  readonly icon?: string;
}

/** What a page or card is there for, in its accent. A screen's own styles count more than these. */
export function MainButton({ icon, children, className = '', ...button }: MainButtonProps) {
  return (
    <button type="button" {...button} className={`${styles.button} ${className}`}>
      {icon && <Icon size={20} src={icon} />}
      {children}
    </button>
  );
}
