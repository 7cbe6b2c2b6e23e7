import { beforeEach, expect, test, vi } from 'vitest';
import { model } from '../../../model/model';
import { fakePlatform } from '../../../platform/fake/fake_platform';
import { usePlatform } from '../../../platform/platform';
import { peer, write } from '../../../session/chat/testing';
import { RoomExit } from './room_exit';

const connection = vi.hoisted(() => ({ isOnWayIn: false, leave: vi.fn(), stage: 'ready' }));
const showDialog = vi.hoisted(() => vi.fn());

vi.mock('../../../session/connection/room_connection', () => ({ roomConnection: connection }));
vi.mock('../../../directory/directory_controller', () => ({
  DirectoryController: { current: { refreshAll: async () => {} } },
}));
vi.mock('../../../ui/dialogs', () => ({ showDialog }));

beforeEach(() => {
  vi.clearAllMocks();
  usePlatform(fakePlatform());
  model.resetRoom();
});

const UNSENT = { clientId: 'c', delivery: { state: 'waiting' } } as const;
const UNREAD = {};

test.each([
  ['is out of the room with something unsent', false, 'this page', UNSENT, 1, 'for good'],
  ['is out of the room with something unread', false, 'this page', UNREAD, 1, 'for good'],
  ['goes on in another page', false, 'another page', UNREAD, 0, 'for good'],
  ['has lost the connection', true, 'this page', UNSENT, 0, 'for now'],
] as const)('whoever %s', async (_, isOnWayIn, keptBy, message, questions, until) => {
  connection.isOnWayIn = isOnWayIn;
  model.room.keptBy = keptBy;
  write(peer('Sara', 8), message);
  showDialog.mockImplementation(async () => {
    // What the user was asked counts, whatever the connection does meanwhile.
    connection.isOnWayIn = !isOnWayIn;
    return true;
  });
  await new RoomExit().giveUpConnection();
  expect(showDialog).toHaveBeenCalledTimes(questions);
  expect(connection.leave).toHaveBeenCalledWith(until);
});
