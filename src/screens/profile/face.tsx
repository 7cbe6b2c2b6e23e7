import { AdaptiveImage } from '../../ui/adaptive_image';
import { AvatarIcon } from '../../ui/avatar_icon';
import { PHOTO_GROUND } from '../shared/avatar';
import { pictureSources } from '../shared/media_sources';
import styles from './face.module.css';

interface FaceProps {
  readonly avatar: string;
  /** Shown if there is no picture, as in the room. */
  readonly icon: string;
}

/** The round picture of a profile. */
export function Face({ avatar, icon }: FaceProps) {
  return (
    <span className={styles.face}>
      <AdaptiveImage
        fallback={<AvatarIcon code={icon} fit="contain" />}
        ground={PHOTO_GROUND}
        sources={pictureSources(avatar)}
      />
    </span>
  );
}
