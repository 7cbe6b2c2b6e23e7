import { observer } from 'mobx-react-lite';
import { personalSettings } from '../../settings/personal_settings';
import { AdaptiveImage } from '../../ui/adaptive_image';
import { AvatarIcon } from '../../ui/avatar_icon';
import styles from './avatar.module.css';
import { photoSources } from './images';
import { pictureSources } from './media_sources';

/** Behind a cut-out picture both white and black are to be seen. */
export const PHOTO_GROUND = '#9fadbd';

interface AvatarProps {
  /** As the service stores it. */
  readonly photo: string;
  /** Shown where there is no photo. */
  readonly icon: string;
  /** In pixels. */
  readonly size: number;
  readonly hasStories?: boolean;
}

/** A member's face, in a ring when there are stories to see; the icon for who wants no photos. */
export const Avatar = observer(({ photo, icon, size, hasStories = false }: AvatarProps) => {
  const iconSize = Math.round(size * 0.9);
  return (
    <span className={hasStories ? styles.ring : styles.face} style={{ width: size, height: size }}>
      <AdaptiveImage
        fallback={<AvatarIcon code={icon} fit="contain" height={iconSize} width={iconSize} />}
        ground={PHOTO_GROUND}
        sources={personalSettings.hideProfileImages ? [] : memberPhotoSources(photo)}
      />
    </span>
  );
});

/** Old phones wrote paths with quotes around them, and some with a slash before them. */
function memberPhotoSources(photo: string): readonly string[] {
  const path = photo.replace(/["']/g, '').trim();
  return path.startsWith('data:')
    ? photoSources(path)
    : pictureSources(path.replace(/^\/(?!\/)/, ''));
}
