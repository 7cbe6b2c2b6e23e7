/*
 * Checks what a tapped notification leads to, and in which order. The mocks replace conversations,
 * games, the room connection, the directory's refresh and the entry dialog with functions that add
 * a line to `events`, while the model and the navigation are the real ones. Each test taps,
 * advances the fake clock so that the delayed handling can run, and then compares the events or
 * the current route.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Peer } from '../model/conversations';
import type { DirectoryRoom } from '../model/directory';
import { model } from '../model/model';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { persistedStay } from '../session/persistence/persisted_stay';
import { bidiIsolate } from '../text/bidi';
import { navigation } from '../ui/navigation';
import { openNotification, schedulePendingNavigation } from './notification_taps';

const events: string[] = [];
/** Simulates what the user does in the entry dialog. */
let enterRoom = (_roomNumber: string) => {};

// Vitest moves these mocks above the imports, so a factory may run before `events` exists. That
// works because the factories only create functions that use it later.
vi.mock('../ui/back', () => ({ onBack: () => () => {} }));
vi.mock('../session/chat/conversations', () => ({
  conversations: {
    open: ({ peerNickname }: Peer, { avatarIcon }: { avatarIcon: string }) =>
      void events.push(`chat with ${peerNickname}, ${avatarIcon}`),
    openPublicChat: () => void events.push('public chat'),
  },
}));
vi.mock('../screens/games/waiting_games', () => ({
  returnToGame: ({ gameId, kind }: Record<string, string>) =>
    void events.push(`game ${gameId}, ${kind}`),
}));
vi.mock('../session/connection/room_connection', () => ({
  roomConnection: { leave: async (until: string) => void events.push(`left ${until}`) },
}));
vi.mock('../directory/directory_controller', () => ({
  DirectoryController: { current: { refreshAll: async () => void events.push('refreshed') } },
}));
vi.mock('../screens/entry/entry_dialog', () => ({
  showEntryDialog: async (roomNumber: string) => {
    events.push(`login ${roomNumber}`);
    enterRoom(roomNumber);
  },
}));

const device = fakePlatform();

beforeEach(async () => {
  setPlatform(device);
  // Emptied in place, because the mocks and the tests share this one array.
  events.length = 0;
  enterRoom = () => {};
  model.resetRoom();
  model.room.number = '7';
  // The user starts in room 7, and the directory lists only room 8. Room 9 therefore stands for
  // one that no longer exists.
  model.directory.update([], [{ number: '8' } as DirectoryRoom]);
  navigation.replaceAll('/RoomChatScr');
  await persistedStay.begin();
});

// Each row holds a description, the notification's data and the expected events. For room 8, the
// user leaves room 7, the directory is refreshed and the dialog opens; `enterRoom` does nothing
// here, so no conversation follows. For room 9, handling stops after the refresh.
test.each([
  ['a message in this room', { type: 'dm', roomNo: '7', peer: 'Nour' }, ['chat with Nour, 0']],
  // If somebody here has the same name, a guest from another room is called "Another …".
  [
    'a message from a guest with the same name as a member',
    { type: 'dm', roomNo: '7', peer: `Another ${bidiIsolate('Nour')}`, fromNameId: 2e9 },
    [`chat with Another ${bidiIsolate('Nour')}, 0`],
  ],
  [
    'a message to another name of the user',
    { type: 'dm', roomNo: '7', toNickname: 'Ali', peer: 'Nour' },
    [],
  ],
  ['a mention in this room', { type: 'mention', roomNo: '7' }, ['public chat']],
  ['a call in this room', { type: 'call', roomNo: '7', peer: 'Nour' }, []],
  ['a game in this room', { type: 'game', roomNo: '7', gameId: '3', kind: 'xo' }, ['game 3, xo']],
  ['another room', { type: 'dm', room: 8 }, ['left for now', 'refreshed', 'login 8']],
  ['a room that no longer exists', { type: 'dm', room: 9 }, ['left for now', 'refreshed']],
  ['no room', { type: 'news' }, ['left for now']],
])('tapping a notification about %s opens the right screen', async (_, data, expected) => {
  openNotification(data);
  // Longer than both delays of the handling together: 16 ms before it starts and 250 ms for the
  // change of page.
  await device.clock.advance(1000);
  expect(events).toEqual(expected);
  // Leaving the room ends at the list of rooms. In all other rows, even those without events, the
  // user stays in the room.
  expect(navigation.currentRoute).toBe(
    expected[0] === 'left for now' ? '/RoomsScr' : '/RoomChatScr',
  );
});

test('tapping a notification opens its conversation once the user has entered the room', async () => {
  // Changes the room and the screen before the dialog's promise resolves, since the handler checks
  // both afterwards to decide whether to open the conversation.
  enterRoom = (roomNumber) => {
    model.room.number = roomNumber;
    navigation.replaceAll('/RoomChatScr');
  };
  openNotification({ type: 'dm', roomNo: '8', peer: 'Nour', peerIcon: '12' });
  await device.clock.advance(1000);
  expect(events.at(-1)).toBe('chat with Nour, 12');
});

test('if several notifications are tapped during the splash screen, only the last one opens afterwards', async () => {
  navigation.replaceAll('/SplashScr');
  openNotification({ roomNo: '9' });
  openNotification({ roomNo: '8' });
  await device.clock.advance(1000);
  // The clock has advanced, but a tap during the splash screen isn't even scheduled; it only
  // replaces the pending one.
  expect(navigation.currentRoute).toBe('/SplashScr');
  navigation.replaceAll('/HomeScr');
  schedulePendingNavigation();
  await device.clock.advance(1000);
  // A tap for room 9 would have added a 'refreshed' of its own, so a single one shows that it was
  // dropped. Nothing was left, because no room was open.
  expect(events).toEqual(['refreshed', 'login 8']);
});
