/*
 * Runs an entry into a room against a fake platform and a fake realtime server, so no real network
 * or time is involved. Each test starts from a reset room and canned answers for signing in and
 * joining, then checks both the shared model and the requests that reached the server. The
 * connection is closed after each test.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { model } from '../model/model';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';
import { usePlatform } from '../platform/platform';
import { FakeRealtimeServer } from '../remote/fake_realtime_server';
import { KestroV2RoomBridge } from './kestro_v2_room_bridge';

const SELF = { nameId: 5, nickname: 'Nour' };

let device: FakePlatform;
let server: FakeRealtimeServer;

beforeEach(() => {
  device = fakePlatform();
  device.network.onHttp = () => reply({ data: {} });
  usePlatform(device);
  server = new FakeRealtimeServer(device.network);
  server.answers.AUTH = () => ['AUTH_OK', { sessionId: 's', nameId: SELF.nameId }];
  server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: '7', members: [SELF] }];
  model.resetRoom();
  model.room.RoomNo = '7';
  model.MyNickname = 'Nour';
  // Starts blank, so the "5" expected later must have been written during the entry.
  model.MyNameId = '';
});

afterEach(() => KestroV2RoomBridge.close());

const enter = () => KestroV2RoomBridge.tryConnectCurrentRoom('', 'Nour', '7');

async function after<T>(milliseconds: number, result: Promise<T>): Promise<T> {
  // The clock has to move before the result is awaited: an operation that sleeps on this fake
  // clock would otherwise never finish.
  await device.clock.advance(0);
  await device.clock.advance(milliseconds);
  const value = await result;
  await device.clock.advance(0);
  return value;
}

test('an entry leads into the room, with its members and what the server should know', async () => {
  expect(await after(0, enter())).toBe(true);
  expect(KestroV2RoomBridge.isJoinedToRoom(' 7 ')).toBe(true);
  expect(model.room.entry).toBe('joined');
  expect(model.MyNameId).toBe('5');
  expect(model.room.members.rows.map((row) => row.USnickname)).toEqual(['Nour']);
  for (const op of ['PRESENCE_GET', 'ROOM_SETTINGS_GET', 'ROOM_SELF_STATE', 'DM_PULL']) {
    // Exactly one request each, so a repeated one fails as well as a lacking one.
    expect(server.dataOf(op), op).toHaveLength(1);
  }
});
