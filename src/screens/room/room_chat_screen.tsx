/*
 * Composes the room's screen from one RoomController and a few flags of the model. The controller
 * is started once the screen is mounted, and the parts reach it through useRoom, which throws
 * outside RoomContext. The inbox flag picks what MembersDrawer holds, and isActivePage decides
 * whether the mic parts, the input bar and the notification strips are mounted at all. The bars at
 * the top and the entrance overlay stay mounted either way.
 */
import { observer } from 'mobx-react-lite';
import { Suspense, useEffect, useState } from 'react';
import { model } from '../../model/model';
import { lazyComponent } from '../../ui/lazy_component';
import { loadWithRetry } from '../../ui/load_with_retry';
import { Loading } from '../../ui/loading';
import { roomAccent } from '../../ui/room_accent';
import { roomPalette } from '../../ui/room_palette';
import { RoomAppBar } from './app_bar/room_app_bar';
import { SoundBlockedBar } from './app_bar/sound_blocked_bar';
import { ChatArea } from './chat/chat_area';
import { InputBar } from './chat/input/input_bar';
import { EntranceOverlay } from './entrance/entrance_overlay';
import { NotificationStrips } from './floating/notification_strips';
import { Stage } from './floating/stage';
import { RemovedBar } from './leave/removed_bar';
import { ConversationList } from './members/conversation_list';
import { MembersDrawer } from './members/members_drawer';
import { FloatingMicControl } from './mic/floating_mic_control';
import { MicSeats } from './mic/mic_seats';
import { MicStrip } from './mic/mic_strip';
import { ConnectionBar } from './reconnect/connection_bar';
import styles from './room_chat_screen.module.css';
import { RoomContext, useRoom } from './room_context';
import { RoomController } from './room_controller';
import { roomSurfaces } from './room_surfaces';

/** Loaded after the room has appeared, since few people need these components right away. */
const CamerasAndCalls = lazyComponent(
  async () => (await loadWithRetry(() => import('./cameras_and_calls'))).CamerasAndCalls,
);

/** The screen of the room that the user is in: the chat, and everything around it. */
export const RoomChatScreen = observer(() => {
  const [room] = useState(() => new RoomController());
  // start() gathers its timers and observers in a new Scope and returns the function that ends it,
  // which React runs on unmount. Without that return value they would outlive the screen.
  useEffect(() => room.start(), [room]);
  const palette = roomPalette();
  // Reading the flags during render is what subscribes this observer to them.
  const { isInboxOpen, isActivePage, isRemoved } = model.room;
  // isRemoved is tested before isActivePage, so RemovedBar shows on an inactive page too, whereas
  // InputBar needs an active page and a closed inbox. Suspense has no fallback and encloses only
  // the cameras: until their code has arrived their place is empty, and the chat beside them is
  // not held back.
  return (
    <RoomContext value={room}>
      <div
        className={styles.room}
        style={{ ...roomAccent(), ...roomSurfaces.roomBackdrop(palette) }}
      >
        <RoomAppBar />
        <ConnectionBar />
        <SoundBlockedBar />
        {isActivePage && <MicSeats />}
        <main className={styles.chat} style={roomSurfaces.contentFrame(palette)}>
          <Stage>
            <Suspense>
              <CamerasAndCalls />
            </Suspense>
            <MembersDrawer>{isInboxOpen ? <ConversationList /> : <ChatArea />}</MembersDrawer>
            {isActivePage && <FloatingMicControl />}
          </Stage>
          {isRemoved ? <RemovedBar /> : isActivePage && !isInboxOpen && <InputBar />}
        </main>
        {isActivePage && <NotificationStrips />}
        {isActivePage && <MicStrip />}
        <EntranceOverlay />
        <BusyLayer />
      </div>
    </RoomContext>
  );
});

/** Covers the room while the user is leaving it. */
const BusyLayer = observer(
  () =>
    useRoom().exit.isLeaving && (
      <div className={styles.busy} role="status">
        <Loading />
      </div>
    ),
);
