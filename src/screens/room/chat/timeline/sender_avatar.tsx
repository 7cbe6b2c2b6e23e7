import { personalSettings } from '../../../../settings/personal_settings';
import { AvatarIcon } from '../../../../ui/avatar_icon';
import { Avatar } from '../../members/avatar';
import styles from './sender_avatar.module.css';

interface SenderAvatarProps {
  readonly icon: string;
  readonly photo: string;
}

/** The photo of who speaks, else the icon they chose. */
export function SenderAvatar({ icon, photo }: SenderAvatarProps) {
  const shown = personalSettings.hideProfileImages ? '' : photo;
  return (
    <span className={styles.avatar}>
      {shown ? (
        <Avatar hasStories={false} icon={icon || '0'} photo={shown} size={30} />
      ) : (
        <AvatarIcon code={icon || '0'} fit="contain" height={30} width={30} />
      )}
    </span>
  );
}
