import down from '@material-symbols/svg-400/rounded/keyboard_arrow_down.svg';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { tr } from '../../i18n/translations';
import { CustomLoading } from '../../ui/custom_loading';
import { Icon } from '../../ui/icon';
import { LegacyRoomSkin } from '../../ui/legacy_room_skin';
import { roomAccent } from '../../ui/room_accent';
import { RoomThemePalette } from '../../ui/room_theme_palette';
import { MobileRoomAppBar } from './app_bar/mobile_room_app_bar';
import { RoomReconnectOverlay } from './reconnect/room_reconnect_overlay';
import { RoomChatCtrl } from './room_chat_ctrl';
import styles from './room_chat_scr.module.css';
import { RoomContext, useRoom } from './room_context';

/** The room that the user is in: the conversation, and around it what belongs to it. */
export const RoomChatScr = observer(() => {
  const [ctrl] = useState(() => new RoomChatCtrl());
  useEffect(() => ctrl.open(), [ctrl]);
  const palette = RoomThemePalette.current();
  return (
    <RoomContext value={ctrl}>
      <div
        className={styles.room}
        style={{ ...roomAccent(), ...LegacyRoomSkin.roomBackdrop(palette) }}
      >
        <MobileRoomAppBar />
        <div className={styles.chat}>
          {/* The members are to the left of the chat in every language. */}
          <main dir="ltr" style={LegacyRoomSkin.contentFrame(palette)} />
          <ScrollDownFab />
        </div>
        <RoomReconnectOverlay />
        <BusyLayer />
      </div>
    </RoomContext>
  );
});

/** Leads back to the newest lines. */
const ScrollDownFab = observer(() => {
  const { timeline } = useRoom();
  if (!timeline.showScrollDown) return null;
  return (
    <button
      aria-label={tr('scroll_to_newest')}
      className={styles.down}
      onClick={() => timeline.scrollToBottom()}
      type="button"
    >
      <Icon src={down} />
    </button>
  );
});

/** Covers the room while a photo is on its way, or the user. */
const BusyLayer = observer(() => {
  const { composer, exit } = useRoom();
  if (!composer.photoUploadBusy && !exit.leaving) return null;
  return (
    <div className={styles.busy} role="status">
      <CustomLoading />
      {!exit.leaving && <p>{tr('photo_sending')}</p>}
    </div>
  );
});
