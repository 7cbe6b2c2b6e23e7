import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { isOwnMember } from '../../../session/own_member';
import type { MemberFacts } from '../members/member_facts';
import { useRoom } from '../room_context';
import styles from './camera_button.module.css';

interface CameraButtonProps {
  readonly nameId: number;
  readonly camera: MemberFacts['camera'];
}

/**
 * Lies over the camera's mark in the list of members: a tap asks to watch it or, beside the user's
 * own name, turns the own one on and off.
 */
export const CameraButton = observer(({ nameId, camera }: CameraButtonProps) => {
  const { cameras } = useRoom();
  const member = model.room.members.find(nameId);
  if (!member || (camera !== 'on' && camera !== 'ownOff')) return null;
  const isOwn = isOwnMember(nameId, member.nickname);
  const label = isOwn
    ? tr(cameras.isOwnCameraOn ? 'stop_camera' : 'start_camera')
    : `${tr('watch_camera')} ${member.nickname}`;
  return (
    <button
      aria-label={label}
      className={styles.button}
      onClick={() => void (isOwn ? cameras.toggleCamera() : cameras.watch(member))}
      title={label}
      type="button"
    />
  );
});
