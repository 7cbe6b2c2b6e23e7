import back from '@material-symbols/svg-400/rounded/arrow_back.svg';
import forward from '@material-symbols/svg-400/rounded/arrow_forward.svg';
import previous from '@material-symbols/svg-400/rounded/chevron_left.svg';
import next from '@material-symbols/svg-400/rounded/chevron_right.svg';
import logout from '@material-symbols/svg-400/rounded/logout.svg';
import reply from '@material-symbols/svg-400/rounded/reply.svg';
import send from '@material-symbols/svg-400/rounded/send.svg';
import sendFilled from '@material-symbols/svg-400/rounded/send-fill.svg';
import styles from './icon.module.css';

/** Icons that point in the reading direction, or against it. They are mirrored in right-to-left text. */
const DIRECTIONAL_ICONS = new Set([back, forward, previous, next, logout, reply, send, sendFilled]);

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
