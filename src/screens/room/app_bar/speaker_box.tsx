import { observer } from 'mobx-react-lite';
import { AppDirection } from '../../../i18n/direction';
import { model } from '../../../model/model';
import styles from './speaker_box.module.css';

/** Who speaks, over the name of the room. */
export const SpeakerBox = observer(() => {
  return (
    <h1 className={styles.box}>
      <bdi className={styles.room}>{roomName()}</bdi>
    </h1>
  );
});

/** The room's name in the reader's script, or in the other where it has only that. */
function roomName(): string {
  const { Room_name_ar: arabic, Room_name_en: latin, RoomNo } = model.room;
  const name = AppDirection.isRtl ? arabic.trim() || latin.trim() : latin.trim() || arabic.trim();
  return name || `#${RoomNo}`;
}
