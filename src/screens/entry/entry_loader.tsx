import forum from '@material-symbols/svg-400/rounded/forum.svg';
import hourglass from '@material-symbols/svg-400/rounded/hourglass.svg';
import type { CSSProperties } from 'react';
import { AdaptiveImage } from '../../ui/adaptive_image';
import { Icon } from '../../ui/icon';
import styles from './entry_loader.module.css';

/** In pixels. In a smaller ring, the app's logo would be too small to recognize. */
const MIN_SIZE_WITH_EMBLEM = 40;

interface EntryLoaderProps {
  /** Whether the user is waiting for a moderator to admit them, not just for the servers. */
  readonly isAtDoor?: boolean;
  readonly color: string;
  /** In pixels. */
  readonly size: number;
}

/** The animation that is shown while the user is entering a room. */
export function EntryLoader({ isAtDoor = false, color, size }: EntryLoaderProps) {
  return (
    <span
      aria-hidden="true"
      className={styles.loader}
      data-waiting={isAtDoor}
      style={{ '--color': color, width: size, height: size } as CSSProperties}
    >
      {isAtDoor ? (
        <Icon size={size * 0.46} src={hourglass} />
      ) : (
        <>
          <span className={styles.ring} />
          {size >= MIN_SIZE_WITH_EMBLEM && (
            <span className={styles.emblem}>
              <AdaptiveImage
                fallback={<Icon size={size * 0.4} src={forum} />}
                fit="contain"
                sources={['/assets/images/kestro_cube.png']}
              />
            </span>
          )}
        </>
      )}
    </span>
  );
}
