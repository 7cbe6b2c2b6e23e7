import type { ComponentProps } from 'react';
import { Icon } from './icon';
import styles from './main_button.module.css';

interface MainButtonProps extends ComponentProps<'button'> {
  /** The outline of an icon, as in `Icon`. */
  readonly icon?: string;
}

/** The button for the main action of a page or card. Styles from `className` override the default ones. */
export function MainButton({ icon, children, className = '', ...button }: MainButtonProps) {
  return (
    <button type="button" {...button} className={`${styles.button} ${className}`}>
      {icon && <Icon size={20} src={icon} />}
      {children}
    </button>
  );
}
