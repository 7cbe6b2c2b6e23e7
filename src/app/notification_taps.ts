import { model } from '../model/model';
import { sleep } from '../platform/clock';
import { platform } from '../platform/platform';
import { isCurrentRoom, notifiedRoom } from '../session/notifications';
import { roomScreen } from '../session/room_screen';
import { type Data, pickText } from '../text/lenient';
import { navigation } from '../ui/navigation';

const FRAME_MS = 16;
const PAGE_CHANGE_MS = 250;
const ROOM_OPENING_MS = 180;
const LONGEST_ROOM_OPENING_MS = 10_000;

/** The newest tap that has not been followed yet. */
let pending: Data | null = null;
let scheduled = false;

/** Follows a tap on a notification with this data. */
export function openNotification(data: Data): void {
  pending = data;
  schedulePendingNavigation();
}

/** Follows a tap that waits, once the current changes have been drawn. The splash ends undisturbed. */
export function schedulePendingNavigation(): void {
  if (scheduled || !pending || navigation.currentRoute === '/SplashScr') return;
  scheduled = true;
  platform.clock.after(FRAME_MS, () => {
    const data = pending!;
    pending = null;
    scheduled = false;
    route(data).catch((error) => console.debug('[Notifications]', error));
  });
}

async function route(data: Data): Promise<void> {
  const roomNo = notifiedRoom(data);
  const isOpen = navigation.places.some((place) => place.route === '/RoomChatScr');
  if (isOpen && isCurrentRoom(roomNo)) {
    while (navigation.currentRoute !== '/RoomChatScr') navigation.back();
    const kind = pickText(data, 'type', 'kind', 'action').toLowerCase();
    if (/dm|private|message/.test(kind)) openConversation(data);
    return;
  }
  if (isOpen) await leaveRoom();
  if (navigation.currentRoute !== '/RoomsScr') {
    navigation.replaceAll('/HomeScr');
    navigation.open('/RoomsScr');
  }
  await sleep(platform.clock, PAGE_CHANGE_MS);
  if (roomNo === '') return;
  await askToEnter(roomNo);
  // On a slow network the room's screen still loads when its place is already open.
  for (let wait = 0; wait < LONGEST_ROOM_OPENING_MS; wait += ROOM_OPENING_MS) {
    if (navigation.currentRoute !== '/RoomChatScr' || !isCurrentRoom(roomNo)) return;
    await sleep(platform.clock, ROOM_OPENING_MS);
    if (roomScreen()) return openConversation(data);
  }
}

/** A room without its screen could keep the microphone on with nothing to switch it off. */
async function leaveRoom(): Promise<void> {
  const { SocketService } = await import('../session/socket_service');
  await SocketService.leaveRoomSession(true);
}

/** Resolves when the user has entered the room or given up. */
async function askToEnter(roomNo: string): Promise<void> {
  const { RoomsCtrl } = await import('../screens/home/rooms/rooms_ctrl');
  await RoomsCtrl.current.refreshAll();
  if (!model.directory.roomByNumber(roomNo)) return;
  const { showRoomLoginDialog } = await import('../screens/home/rooms/login/room_login_dialog');
  await showRoomLoginDialog(roomNo);
}

function openConversation(data: Data): void {
  const peer = pickText(
    data,
    'peer',
    'peerName',
    'peer_name',
    'fromNickname',
    'from_nickname',
    'sender',
    'nickname',
  );
  const icon = pickText(data, 'peerIcon', 'peer_icon', 'icon') || '0';
  if (peer) roomScreen()?.OpenPrvt(peer, icon);
}
