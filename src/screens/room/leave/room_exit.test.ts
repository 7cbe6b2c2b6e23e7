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
  write(peer('Sara', 8), { clientId: 'c', delivery: { state: 'waiting' } });
});

test.each([
  { who: 'is in the room', isOnWayIn: false, until: 'for good', questions: 1 },
  { who: 'has lost the connection', isOnWayIn: true, until: 'for now', questions: 0 },
])('Whoever $who leaves it $until', async ({ isOnWayIn, until, questions }) => {
  connection.isOnWayIn = isOnWayIn;
  showDialog.mockImplementation(async () => {
    // What the user was asked counts, whatever the connection does meanwhile.
    connection.isOnWayIn = !isOnWayIn;
    return true;
  });
  await new RoomExit().giveUpConnection();
  expect(showDialog).toHaveBeenCalledTimes(questions);
  expect(connection.leave).toHaveBeenCalledWith(until);
});
