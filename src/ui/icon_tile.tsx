import { Icon } from './icon';
import styles from './icon_tile.module.css';

interface IconTileProps {
  /** The outline of the icon, as in `Icon`. */
  readonly src: string;
  /** The size of the tile in pixels. */
  readonly size?: number;
}

/** An icon on a small square in a light shade of the accent color. */
export const IconTile = ({ src, size = 36 }: IconTileProps) => (
  <span className={styles.tile} style={{ width: size, height: size }}>
    <Icon size={Math.round(size * 0.55)} src={src} />
  </span>
);
