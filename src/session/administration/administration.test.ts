/*
 * Tests what administration events from the server do in a room, and what the administration
 * requests send and accept as a reply. Each test connects its own TestRoom, whose server answers
 * by request name and records the data it received. The administrationChanges object is shared by
 * all tests.
 */
import { beforeEach, expect, test } from 'vitest';
import { TestRoom } from '../testing';
import {
  administrationChanges,
  banFromLog,
  changeStaffAccount,
  fetchAdministrationPage,
  liftBan,
} from './administration';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

/**
 * Tests fill in the one field they need; the empty ones must not reach the server.
 */
const nobody = { name: '', ip: '', device: '', cpu: '', country: '' };

test("shows in the user's language that writing was stopped or allowed for everybody", async () => {
  const lock = { kind: 'Owner_Write_Lock', actorNickname: 'Ali', message: 'تم <b>إيقاف</b> <3' };
  // The first two actions have translations. The third has none, so the server's message is shown,
  // without its tags and with the remaining < escaped.
  for (const action of ['owner_write_lock_on', 'owner_write_lock_off', 'owner_write_lock_soon']) {
    await room.receive('ROOM_ADMIN_EVENT', { ...lock, action });
  }
  const told = ['Writing was stopped for everyone', 'Writing was opened again', 'تم إيقاف &lt;3'];
  expect(room.texts).toEqual(told);
});

test('notifies the administration panel of every change and its kind', async () => {
  // Earlier tests may have raised the revision, so it is compared with this starting value.
  const { revision } = administrationChanges;
  await room.receive('ROOM_ADMIN_EVENT', { kind: ' Blocks ' });
  expect(administrationChanges).toMatchObject({ revision: revision + 1, lastChange: 'blocks' });
  // An event without a kind still counts as a change.
  await room.receive('ROOM_ADMIN_EVENT', {});
  expect(administrationChanges).toMatchObject({ revision: revision + 2, lastChange: '' });
  expect(room.texts).toEqual([]);
});

test('a reply of an unexpected type does not confirm the request', async () => {
  const { answers } = room.server;
  const read = () => fetchAdministrationPage('logs', 2, 100);
  answers.ROOM_ADMIN_DATA_GET = () => ['ROOM_ADMIN_DATA_STATE', { items: [] }];
  expect(await read()).toEqual({ status: 'done', reply: { items: [] } });
  answers.ROOM_ADMIN_DATA_GET = () => ['SOMETHING_ELSE', { items: [] }];
  expect(await read()).toEqual({ status: 'unanswered' });
  const request = { roomNo: '7', kind: 'logs', page: 2, pageSize: 100 };
  expect(room.server.dataOf('ROOM_ADMIN_DATA_GET')).toEqual([request, request]);

  // A plain OK is not the ROOM_ADMIN_LOG_ACTION_OK that banFromLog expects, so the ban stays
  // unconfirmed.
  answers.ROOM_ADMIN_LOG_ACTION = () => ['OK', {}];
  expect(await banFromLog({ ...nobody, ip: '10.0.0.8' }, 'address')).toMatchObject({
    status: 'unanswered',
  });
});

test('omits unknown values from requests', async () => {
  room.server.answers.ROOM_UNBAN_ENTRY = () => ['ROOM_UNBAN_ENTRY_OK', {}];
  await liftBan({ ...nobody, id: '', scope: 'BLOCK_IP', ip: '10.0.0.8' });
  expect(room.server.dataOf('ROOM_UNBAN_ENTRY')).toEqual([
    { roomNo: '7', scope: 'BLOCK_IP', ip: '10.0.0.8' },
  ]);

  // The name of this reply isn't checked by changeStaffAccount; the refusal comes through with the
  // server's message as its reason.
  room.server.answers.ROOM_ADMIN_MANAGE = () => ['ERR', { message: 'No' }];
  const change = {
    action: 'update' as const,
    id: '3',
    name: ' Huda ',
    rank: 2,
    rights: '',
    password: '',
  };
  // Only empty texts are omitted, here the password and the rights. The value false is still sent,
  // and the name loses its outer spaces.
  const outcome = await changeStaffAccount({ ...change, isLocked: false, colorCode: '1' });
  expect(outcome).toMatchObject({ status: 'refused', reason: 'No' });
  expect(room.server.dataOf('ROOM_ADMIN_MANAGE')).toEqual([
    {
      ...{ roomNo: '7', action: 'update', roleCode: 2, name: 'Huda' },
      ...{ locked: false, adminId: '3', masterColorCode: '1' },
    },
  ]);
});
