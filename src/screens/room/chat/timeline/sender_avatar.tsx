/*
 * Draws a sender's picture at a size of 30, and uses the icon code '0' when the sender's own code
 * is empty.
 */
import { observer } from 'mobx-react-lite';
import { personalSettings } from '../../../../settings/personal_settings';
import { AvatarIcon } from '../../../../ui/avatar_icon';
import { Avatar } from '../../members/avatar';
import styles from './sender_avatar.module.css';

interface SenderAvatarProps {
  readonly icon: string;
  readonly photo: string;
}

/** The photo of who speaks, else the icon they chose. */
export const SenderAvatar = observer(({ icon, photo }: SenderAvatarProps) => {
  // The setting wins over an existing photo, and the icon then takes its place at the same size.
  const hasPhoto = photo !== '' && !personalSettings.hideProfileImages;
  return (
    <span className={styles.avatar}>
      {hasPhoto ? (
        <Avatar icon={icon || '0'} photo={photo} size={30} />
      ) : (
        <AvatarIcon code={icon || '0'} fit="contain" height={30} width={30} />
      )}
    </span>
  );
});
