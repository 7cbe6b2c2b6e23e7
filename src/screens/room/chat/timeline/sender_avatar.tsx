import { GeneralSetCtrl } from '../../../../settings/general_set_ctrl';
import { AdaptiveImage } from '../../../../ui/adaptive_image';
import { CustomImageAssete } from '../../../../ui/asset_images';
import { CustomUsicon } from '../../../../ui/custom_usicon';
import { photoSources } from '../../../shared/photos';
import styles from './sender_avatar.module.css';

const SIZE = 30;

interface SenderAvatarProps {
  readonly icon: string;
  readonly photo: string;
  /** The number of the small picture in the corner, "" for none. */
  readonly badge: string;
}

/** The photo of who speaks, else the icon they chose. */
export function SenderAvatar({ icon, photo, badge }: SenderAvatarProps) {
  const chosen = <CustomUsicon code={icon || '0'} fit="contain" height={SIZE} width={SIZE} />;
  const hasPhoto = photo.trim() !== '' && !GeneralSetCtrl.hideProfileImagesEnabled();
  return (
    <span className={styles.avatar}>
      {hasPhoto ? (
        <AdaptiveImage fallback={chosen} height={SIZE} sources={photoSources(photo)} width={SIZE} />
      ) : (
        chosen
      )}
      {badge && (
        <span className={styles.badge}>
          <CustomImageAssete path={`assets/images/user_tags/${badge}.gif`} size={14} />
        </span>
      )}
    </span>
  );
}
