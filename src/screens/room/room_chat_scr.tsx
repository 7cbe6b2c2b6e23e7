/*
 * Draws the room around one controller, which is created on the first render, opened in an effect
 * and handed to the parts below through RoomContext. The inbox flag swaps the list inside the
 * drawer and takes the input bar away, while an entry of 'removed' puts RemovedBar in that place
 * whether or not the inbox is open. BusyLayer observes the upload and the exit on its own, so a
 * change in either needs no new render of the whole room.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { CustomLoading } from '../../ui/custom_loading';
import { LegacyRoomSkin } from '../../ui/legacy_room_skin';
import { roomAccent } from '../../ui/room_accent';
import { RoomThemePalette } from '../../ui/room_theme_palette';
import { MobileRoomAppBar } from './app_bar/mobile_room_app_bar';
import { BottomInputBar } from './chat/input/bottom_input_bar';
import { PublicOrPrivateChatList } from './chat/public_or_private_chat_list';
import { RemovedBar } from './leave/removed_bar';
import { FloatingMicControl } from './mic/floating_mic_control';
import { MicStage } from './mic/mic_stage';
import { RoomReconnectOverlay } from './reconnect/room_reconnect_overlay';
import { RoomChatCtrl } from './room_chat_ctrl';
import styles from './room_chat_scr.module.css';
import { RoomContext, useRoom } from './room_context';
import { UsersDrawer } from './users/users_drawer';
import { UsersPrivateList } from './users/users_private_list';

/** The room that the user is in: the conversation, and around it what belongs to it. */
export const RoomChatScr = observer(() => {
  // The function keeps later renders from building a controller; a plain instance as the argument
  // would be constructed on each render and thrown away.
  const [ctrl] = useState(() => new RoomChatCtrl());
  // Whatever open() returns goes to React as the cleanup of the effect, so it has to be a function
  // or undefined.
  useEffect(() => ctrl.open(), [ctrl]);
  const palette = RoomThemePalette.current();
  const { privateInboxOpen } = ctrl.conversations;
  return (
    <RoomContext value={ctrl}>
      <div
        className={styles.room}
        style={{ ...roomAccent(), ...LegacyRoomSkin.roomBackdrop(palette) }}
      >
        <MobileRoomAppBar />
        <MicStage />
        <main className={styles.chat} style={LegacyRoomSkin.contentFrame(palette)}>
          <UsersDrawer>
            {privateInboxOpen ? <UsersPrivateList /> : <PublicOrPrivateChatList />}
          </UsersDrawer>
          <FloatingMicControl />
          {model.room.entry === 'removed' ? (
            <RemovedBar />
          ) : (
            !privateInboxOpen && <BottomInputBar />
          )}
        </main>
        <RoomReconnectOverlay />
        <BusyLayer />
      </div>
    </RoomContext>
  );
});

/** Covers the room while a photo is on its way, or the user. */
const BusyLayer = observer(() => {
  const { composer, exit } = useRoom();
  if (!composer.photoUploadBusy && !exit.leaving) return null;
  // With an upload and an exit at once, the layer shows without the text about the photo.
  return (
    <div className={styles.busy} role="status">
      <CustomLoading />
      {!exit.leaving && <p>{tr('photo_sending')}</p>}
    </div>
  );
});
