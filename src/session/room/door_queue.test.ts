/*
 * Checks which visitors model.room.doorRequests lists after knocks, ends, expiry, a change of rank
 * and a reconnect. Each test starts with two waiting visitors, Omar with request a and Sara with
 * request b, then sends further server messages through the test room and reads the list again.
 * Expiry runs on the room's own clock, so the advances within a test add up.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../../model/model';
import type { JsonObject } from '../../text/lenient_json';
import { TestRoom } from '../testing';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
  // No screen is open yet, since the server reports waiting visitors right after the user has entered.
  await room.receive('ROOM_GATE_REQUEST', {
    requestId: 'a',
    requester: { nickname: 'Omar', nameId: 8 },
  });
  // Sara's request has no name id, so later events can match her only by request id or nickname.
  await room.receive('ROOM_GATE_REQUEST', { requestId: 'b', nickname: 'Sara', hdd: 'key' });
});

test('removes the door requests when the user is no longer staff', async () => {
  const authority = (rank: number) => room.receive('ROOM_AUTHORITY', { authority: { rank } });
  await authority(2);
  expect(model.room.doorRequests).toHaveLength(2);
  await authority(1);
  expect(model.room.doorRequests).toEqual([]);
  await authority(2);
  // Regaining the rank doesn't restore the list; it fills again only with requests that the server
  // sends afterwards.
  await room.receive('ROOM_GATE_REQUEST', { requestId: 'b', nickname: 'Sara' });
  expect(model.room.doorRequests.map(({ nickname }) => nickname)).toEqual(['Sara']);
});

test('waiting visitors stay listed after a reconnect, until the server no longer lets them wait', async () => {
  // Some servers send timestamps in seconds.
  const [createdAt, expiresAt] = [1_700_000_000, 1_700_001_800];
  const lina = { requestId: 'c', nickname: 'Lina', createdAt, expiresAt };
  await room.receive('ROOM_GATE_REQUEST', lina);
  const lines = [...room.texts];
  await room.device.clock.advance(1_700_000);
  await room.connect();
  await room.receive('ROOM_GATE_REQUEST', { requestId: 'b', nickname: 'Sara' });
  expect(model.room.doorRequests).toHaveLength(3);
  expect(room.texts).toEqual(lines);
  // Lina may wait 1800 seconds, or 1,800,000 ms. Together with the 1,700,000 ms before the
  // reconnect, this step reaches that end, so her timer has to outlast the old connection. Omar
  // and Sara have no timestamps and stay.
  await room.device.clock.advance(100_000);
  expect(model.room.doorRequests.map(({ nickname }) => nickname)).toEqual(['Omar', 'Sara']);
});

test.each([
  ['a restarted server reuses the request id', '1', 'Sara'],
  ['the server sends no request ids', undefined, 'Omar'],
])(
  'the end of a door request does not remove a later request if %s',
  async (_, requestId, nickname) => {
    await room.receive('ROOM_GATE_EVENT', { requestId: 'b', status: 'cancelled' });
    const knock = (name: string) =>
      room.receive('ROOM_GATE_REQUEST', {
        requestId,
        nickname: name,
        createdAt: 1_700_000_000_000,
        expiresAt: 1_700_000_009_000,
      });
    await knock('Omar');
    await room.device.clock.advance(5000);
    await room.receive('ROOM_GATE_EVENT', { requestId, nickname: 'Omar', status: 'rejected' });
    await knock(nickname);
    // Each request may wait 9000 ms. The first one's timer fires during this step, when the
    // request made at 5000 ms has the same id or nickname. The later request stays because the
    // timer looks for its own request object, not for an equal one. It expires at 14,000 ms, in
    // the last step.
    await room.device.clock.advance(5000);
    expect(model.room.doorRequests.map((request) => request.nickname)).toEqual([nickname]);
    await room.device.clock.advance(4000);
    expect(model.room.doorRequests).toEqual([]);
  },
);

test.each<[string, JsonObject, readonly string[]]>([
  ['the same request again', { requestId: 'a', nickname: 'Omar' }, ['a Omar', 'b Sara']],
  [
    'a new request by the same visitor',
    { requestId: 'c', nickname: ' omar' },
    ['c omar', 'b Sara'],
  ],
  [
    'a request by another visitor',
    { requestId: 'c', nickname: 'Lina' },
    ['a Omar', 'b Sara', 'c Lina'],
  ],
  [
    'a request for another room',
    { roomNo: '8', requestId: 'c', nickname: 'Lina' },
    ['a Omar', 'b Sara'],
  ],
  ['a request without a name', { requestId: 'c' }, ['a Omar', 'b Sara']],
  [
    'the end of a request, identified by its id',
    { requestId: 'a', status: ' Accepted ' },
    ['b Sara'],
  ],
  [
    'the end of a request, identified by the name id',
    { nameId: 8, status: 'cancelled' },
    ['b Sara'],
  ],
  [
    'the end of a request, identified by the nickname',
    { nickname: 'SARA', status: 'expired' },
    ['a Omar'],
  ],
  [
    "the end of a visitor's earlier request",
    { requestId: 'z', nameId: 8, status: 'expired' },
    ['a Omar', 'b Sara'],
  ],
  ['an unknown status', { requestId: 'a', status: 'approved' }, ['a Omar', 'b Sara']],
])('after %s, lists the visitors who are still waiting', async (_which, event, waiting) => {
  // A missing status counts as pending, so this message can also add a request or replace one in
  // its place. Request z doesn't end Omar's request a: when both have ids, only these are
  // compared, even though the name id matches.
  await room.receive('ROOM_GATE_EVENT', event);
  const shown = model.room.doorRequests.map((entry) => `${entry.requestId} ${entry.nickname}`);
  expect(shown).toEqual(waiting);
});
