import { AdaptiveImage } from '../../ui/adaptive_image';
import { AvatarIcon } from '../../ui/avatar_icon';
import { PHOTO_BACKGROUND } from '../shared/avatar';
import { messagePictureSources } from '../shared/media_sources';
import styles from './profile_avatar.module.css';

interface ProfileAvatarProps {
  readonly avatar: string;
  /** The icon shown if there is no picture. It is the same as in the room. */
  readonly icon: string;
  /** The nickname in the room. It determines the avatar if there is neither a picture nor an icon. */
  readonly name: string;
}

/** The round picture of a profile. */
export function ProfileAvatar({ avatar, icon, name }: ProfileAvatarProps) {
  return (
    <span className={styles.face}>
      <AdaptiveImage
        fallback={<AvatarIcon code={icon} fit="contain" name={name} />}
        background={PHOTO_BACKGROUND}
        sources={messagePictureSources(avatar)}
      />
    </span>
  );
}
