import { DirectoryController } from '../directory/directory_controller';
import { tr } from '../i18n/translations';
import { doorOf } from '../model/join_state';
import { model } from '../model/model';
import { sleep } from '../platform/clock';
import { platform } from '../platform/platform';
import { enterRoom } from '../screens/entry/enter_room';
import { isCurrentRoom } from '../session/notifications';
import { isDialogOpen } from '../ui/dialogs';
import { loadWithRetry } from '../ui/load_with_retry';
import { navigation } from '../ui/navigation';
import { rememberScreen } from '../ui/remember_screen';
import { showFailure } from '../ui/snack_bars';

/** The service's web site redirects links to rooms to the app, with the room's number in this URL parameter. */
const PARAMETER = 'room';
const RETRY_DELAY_MS = 5000;

/**
 * If a link to a room has opened the app, returns the room's number, otherwise "". Removes the parameter from
 * the address bar, so that a reload doesn't open the link again.
 */
export function takeLinkedRoom(): string {
  const address = new URL(location.href);
  const roomNumber = address.searchParams.get(PARAMETER);
  if (roomNumber === null) return '';
  address.searchParams.delete(PARAMETER);
  history.replaceState(history.state, '', address);
  return /^\d+$/.test(roomNumber) ? roomNumber : '';
}

/**
 * Opens the entry dialog for the room of a link. A user who has returned to another room after the page load
 * is asked before leaving it, and one who is waiting at a door keeps waiting.
 */
export async function openLinkedRoom(roomNumber: string): Promise<void> {
  if (doorOf(model.room.joinState) || isCurrentRoom(roomNumber)) return;
  const isListed = () => model.directory.roomByNumber(roomNumber) !== undefined;
  const isOnSameScreen = rememberScreen();
  const wasInRoom = isRoomOpen();
  // Users who cancel the return to the other room still want to enter this one.
  const hasLeftRoom = () => wasInRoom && navigation.currentRoute === '/HomeScr' && !isDialogOpen();
  const isWaiting = () => isOnSameScreen() || hasLeftRoom();
  while (isWaiting() && !isListed() && !(await DirectoryController.current.refreshAll()))
    await sleep(platform.clock, RETRY_DELAY_MS);
  if (!isWaiting()) return;
  if (!isListed()) showFailure(tr('rooms'), tr('linked_room_not_listed', { number: roomNumber }));
  else if (await leaveOtherRoom()) await enterRoom(roomNumber);
}

/** Resolves with false if the user decides to stay in the room that they are in. */
async function leaveOtherRoom(): Promise<boolean> {
  if (!isRoomOpen()) return true;
  const { roomExit } = await loadWithRetry(() => import('../screens/room/leave/room_exit'));
  await roomExit.confirmAndLeaveRoom('for now');
  return !isRoomOpen();
}

const isRoomOpen = () => navigation.currentRoute === '/RoomChatScr';
