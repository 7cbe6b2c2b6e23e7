import { GeneralSetCtrl } from '../../../../settings/general_set_ctrl';
import { CustomImageAssete } from '../../../../ui/asset_images';
import { CustomUsicon } from '../../../../ui/custom_usicon';
import { Avatar } from '../../users/avatar';
import styles from './sender_avatar.module.css';

interface SenderAvatarProps {
  readonly icon: string;
  readonly photo: string;
  /** The number of the small picture in the corner, "" for none. */
  readonly badge: string;
}

/** The photo of who speaks, else the icon they chose. */
export function SenderAvatar({ icon, photo, badge }: SenderAvatarProps) {
  const shown = GeneralSetCtrl.hideProfileImagesEnabled() ? '' : photo;
  return (
    <span className={styles.avatar}>
      {shown ? (
        <Avatar hasStories={false} icon={icon || '0'} photo={shown} size={30} />
      ) : (
        <CustomUsicon code={icon || '0'} fit="contain" height={30} width={30} />
      )}
      {badge && (
        <span className={styles.badge}>
          <CustomImageAssete path={`assets/images/user_tags/${badge}.gif`} size={14} />
        </span>
      )}
    </span>
  );
}
