import { DirectoryController } from '../directory/directory_controller';
import type { PrivateLine, PublicLine } from '../model/lines';
import { model } from '../model/model';
import { asNickname } from '../model/nicknames';
import { sleep } from '../platform/clock';
import { platform } from '../platform/platform';
import { enterRoom } from '../screens/entry/enter_room';
import { isCurrentRoom, isForOwnName, roomOfNotification } from '../session/notifications';
import { integerOf, type JsonObject, pickText, textOf } from '../text/lenient_json';
import { closeDialogs } from '../ui/dialogs';
import { navigation } from '../ui/navigation';
import { rememberScreen } from '../ui/remember_screen';
import { confirmCloseAll } from '../ui/unsaved_input';

const FRAME_MS = 16;
const PAGE_CHANGE_MS = 250;

/** The data of the last tapped notification, until the tap has been handled. */
let pendingTap: JsonObject | null = null;
let isScheduled = false;

/** Handles a tap on a notification with this data. */
export function openNotification(data: JsonObject): void {
  pendingTap = data;
  schedulePendingNavigation();
}

/**
 * Handles the pending tap after the current changes have been rendered. While the splash screen is
 * shown, the tap stays pending.
 */
export function schedulePendingNavigation(): void {
  if (isScheduled || !pendingTap || navigation.currentRoute === '/SplashScr') return;
  isScheduled = true;
  platform.clock.after(FRAME_MS, () => {
    const data = pendingTap!;
    pendingTap = null;
    isScheduled = false;
    openTappedNotification(data).catch((error) => console.debug('[Notifications]', error));
  });
}

async function openTappedNotification(data: JsonObject): Promise<void> {
  if (!(await confirmCloseAll())) return;
  closeDialogs();
  const roomNumber = roomOfNotification(data);
  const isOpen = navigation.screens.some((screen) => screen.route === '/RoomChatScr');
  if (isOpen && isCurrentRoom(roomNumber)) {
    navigation.backTo('/RoomChatScr');
    const kind = pickText(data, 'type', 'kind', 'action').toLowerCase();
    if (/dm|private|message/.test(kind)) await openConversation(data);
    else if (kind === 'mention') await showPublicLine(textOf(data.messageId));
    else if (kind === 'game') await openGame(data);
    return;
  }
  if (isOpen) await leaveRoom();
  if (navigation.currentRoute !== '/RoomsScr') {
    navigation.replaceAll('/HomeScr');
    navigation.open('/RoomsScr');
  }
  await sleep(platform.clock, PAGE_CHANGE_MS);
  if (roomNumber === '') return;
  await askToEnter(roomNumber);
  if (navigation.currentRoute === '/RoomChatScr' && isCurrentRoom(roomNumber)) {
    await openConversation(data);
  }
}

/**
 * Leaves the current room before its screen is closed: otherwise the microphone could stay on with
 * no way to switch it off. The user's conversations and drafts in the room are kept.
 */
async function leaveRoom(): Promise<void> {
  const { roomConnection } = await import('../session/connection/room_connection');
  await roomConnection.leave('for now');
}

/** Opens the entry dialog for a room. Resolves when the user has entered the room or given up. */
async function askToEnter(roomNumber: string): Promise<void> {
  const isStillHere = rememberScreen();
  await DirectoryController.current.refreshAll();
  if (!isStillHere() || !model.directory.roomByNumber(roomNumber)) return;
  await enterRoom(roomNumber);
}

async function openGame({ gameId, kind }: JsonObject): Promise<void> {
  const { returnToGame } = await import('../screens/games/waiting_games');
  returnToGame({ gameId: textOf(gameId), kind: textOf(kind) });
}

async function showPublicLine(messageId: string): Promise<void> {
  const { conversations } = await import('../session/chat/conversations');
  conversations.openPublicChat();
  scrollToMessage(model.room.publicLines.rows, messageId);
}

/** Scrolls to the message, even if the user was reading another part of the conversation. */
function scrollToMessage(lines: readonly (PublicLine | PrivateLine)[], messageId: string): void {
  const isWanted = (line: PublicLine | PrivateLine) =>
    line.kind === 'message' && `${line.messageId}` === messageId;
  model.room.scrollTarget = lines.findLast(isWanted)?.key;
}

async function openConversation(data: JsonObject): Promise<void> {
  const [peerNameId, peerNickname] = [integerOf(data.fromNameId), asNickname(textOf(data.peer))];
  // Messages to another of the user's names aren't opened. Replying to them under the current name
  // would reveal that both names belong to the same person.
  if (!peerNickname || !isForOwnName(data)) return;
  const { conversations } = await import('../session/chat/conversations');
  const avatarIcon = pickText(data, 'peerIcon', 'peer_icon', 'icon') || '0';
  conversations.open({ peerNameId, peerNickname }, { avatarIcon });
  scrollToMessage(model.room.privateLines.rows, textOf(data.dmId));
}
