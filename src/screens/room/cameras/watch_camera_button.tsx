import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { shownNick } from '../../../model/nicknames';
import { isOwnMember } from '../../../session/own_member';
import { useRoom } from '../room_context';
import styles from './watch_camera_button.module.css';

/** An invisible button over the camera icon in the member list. Tapping it asks to watch the member's camera. */
export const WatchCameraButton = observer(({ nameId }: { readonly nameId: number }) => {
  const { cameras } = useRoom();
  const member = model.room.members.find(nameId);
  if (!member || isOwnMember(nameId, member.nickname)) return null;
  const label = `${tr('watch_camera')} ${shownNick(member.nickname)}`;
  return (
    <button
      aria-label={label}
      className={styles.button}
      onClick={() => void cameras.watch(member)}
      title={label}
      type="button"
    />
  );
});
