import { beforeEach, expect, test, vi } from 'vitest';
import { cutOff, INSIDE, type JoinState } from '../../../model/join_state';
import { model } from '../../../model/model';
import { fakePlatform } from '../../../platform/fake/fake_platform';
import { setPlatform } from '../../../platform/platform';
import { addPrivateMessage, peer } from '../../../session/chat/testing';
import { RoomExit } from './room_exit';

const connection = vi.hoisted(() => ({ leave: vi.fn() }));
const showDialog = vi.hoisted(() => vi.fn());

vi.mock('../../../session/connection/room_connection', () => ({ roomConnection: connection }));
vi.mock('../../../directory/directory_controller', () => ({
  DirectoryController: { current: { refreshAll: async () => {} } },
}));
vi.mock('../../../ui/dialogs', () => ({ showDialog }));

beforeEach(() => {
  vi.clearAllMocks();
  setPlatform(fakePlatform());
  model.resetRoom();
});

const UNSENT = { clientId: 'c', delivery: { state: 'waiting' } } as const;
const UNREAD = {};
const CUT_OFF = cutOff(INSIDE);
const OUT: JoinState = { kind: 'out', reason: { why: 'refused', message: 'Not today' } };

test('leaves without asking if the user was kicked and has no unread messages', async () => {
  model.room.joinState = { kind: 'out', reason: { why: 'kicked' } };
  await new RoomExit().confirmAndLeaveRoom();
  expect(showDialog).not.toHaveBeenCalled();
  expect(connection.leave).toHaveBeenCalledWith('for good');
});

test.each([
  ['is out of the room with an unsent message', OUT, 'this page', UNSENT, 1, 'for good'],
  ['is out of the room with an unread message', OUT, 'this page', UNREAD, 1, 'for good'],
  ['has continued in another page', OUT, 'another page', UNREAD, 0, 'for good'],
  ['has lost the connection', CUT_OFF, 'this page', UNSENT, 0, 'for now'],
] as const)(
  'asks for confirmation before leaving only if messages would be lost: the user %s',
  async (_, joinState, keptBy, message, questions, until) => {
    model.room.joinState = joinState;
    model.room.activePage = keptBy;
    addPrivateMessage(peer('Sara', 8), message);
    showDialog.mockImplementation(async () => {
      // The connection changes while the dialog is open. The user's answer still applies to what
      // they were asked.
      model.room.joinState = joinState === OUT ? CUT_OFF : OUT;
      return true;
    });
    await new RoomExit().giveUpConnection();
    expect(showDialog).toHaveBeenCalledTimes(questions);
    expect(connection.leave).toHaveBeenCalledWith(until);
  },
);
