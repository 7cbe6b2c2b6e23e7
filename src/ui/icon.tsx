import logout from '@material-symbols/svg-400/rounded/logout.svg';
import reply from '@material-symbols/svg-400/rounded/reply.svg';
import styles from './icon.module.css';

/** Icons that point in the reading direction, or against it. */
const DIRECTIONAL_ICONS = new Set([logout, reply]);

interface IconProps {
  /** The outline of the icon, as imported by `build/icon_outlines`. */
  src: string;
  /** In pixels. */
  size?: number;
}

/**
 * An icon in the color of the surrounding text. Screen readers ignore it, so the element around it
 * needs a label.
 */
export function Icon({ src, size = 24 }: IconProps) {
  return (
    <span
      aria-hidden="true"
      className={DIRECTIONAL_ICONS.has(src) ? `${styles.icon} ${styles.directional}` : styles.icon}
      style={{ width: size, height: size }}
    >
      <svg aria-hidden="true" viewBox="0 -960 960 960">
        <path d={src} />
      </svg>
    </span>
  );
}
