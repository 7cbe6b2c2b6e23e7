import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { roomAccent } from '../../ui/room_accent';
import { RoomChatCtrl } from './room_chat_ctrl';
import styles from './room_chat_scr.module.css';
import { RoomContext } from './room_context';

/** The room that the user is in. */
export const RoomChatScr = observer(() => {
  const [ctrl] = useState(() => new RoomChatCtrl());
  useEffect(() => ctrl.open(), [ctrl]);
  return (
    <RoomContext value={ctrl}>
      <div className={styles.room} style={roomAccent()} />
    </RoomContext>
  );
});
