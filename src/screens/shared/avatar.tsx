import { observer } from 'mobx-react-lite';
import { personalSettings } from '../../settings/personal_settings';
import { AdaptiveImage } from '../../ui/adaptive_image';
import { AvatarIcon, isIconChosen } from '../../ui/avatar_icon';
import styles from './avatar.module.css';
import { uploadedPictureSources } from './images';
import { messagePictureSources } from './media_sources';

/** The background for transparent pictures. Both black and white are visible against it. */
export const PHOTO_BACKGROUND = '#9fadbd';

interface AvatarProps {
  /** The photo's URL or path, as stored on the server. */
  readonly photo: string;
  /** The avatar icon's code; the icon is shown if there is no photo. */
  readonly icon: string;
  /** The nickname. It determines the avatar if there is neither a photo nor an icon. */
  readonly name: string;
  /** In pixels. */
  readonly size: number;
  readonly hasStories?: boolean;
}

/**
 * A member's photo, with a ring around it if they have stories. Shows the icon instead if the user
 * has hidden profile photos.
 */
export const Avatar = observer(({ photo, icon, name, size, hasStories = false }: AvatarProps) => {
  const iconSize = isIconChosen(icon) ? Math.round(size * 0.9) : size;
  return (
    <span className={hasStories ? styles.ring : styles.face} style={{ width: size, height: size }}>
      <AdaptiveImage
        fallback={
          <AvatarIcon code={icon} fit="contain" height={iconSize} name={name} width={iconSize} />
        }
        background={PHOTO_BACKGROUND}
        sources={personalSettings.hideProfileImages ? [] : photoUrls(photo)}
      />
    </span>
  );
});

/** Old app versions stored paths in quotes, and some with a leading slash. */
function photoUrls(photo: string): readonly string[] {
  const path = photo.replace(/["']/g, '').trim();
  return path.startsWith('data:')
    ? uploadedPictureSources(path)
    : messagePictureSources(path.replace(/^\/(?!\/)/, ''));
}
