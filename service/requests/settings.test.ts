/*
 * Runs password changes and door messages through test clients against one service. Both tests use
 * the same room, and what the first changes is still in force in the second.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../service';
import { TestClient } from '../test_client';

const ROOM = '2002';
let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

test('a new room password gives the same rank as the old password, which no longer works', async () => {
  const enter = (name: string, roomPassword: string) =>
    TestClient.enter(service, name, ROOM, { roomPassword });
  const [admin, master] = [await enter('A', 'jasmine-admin'), await enter('M', '246810')];
  // A successful reply has no code, so undefined stands for success below.
  const change = async (client: TestClient, request: object) =>
    (await client.request('ROOM_PASSWORD_CHANGE', request)).data.code;
  const forAdmins = { kind: 'admin', oldPassword: 'jasmine-admin', newPassword: 'orange' };
  const forMaster = { kind: 'master', oldPassword: '246810', newPassword: '135791' };

  expect(await change(admin, { ...forAdmins, oldPassword: 'wrong' })).toBe(
    'CURRENT_PASSWORD_WRONG',
  );
  // This password already belongs to another rank of the room.
  expect(await change(admin, { ...forAdmins, newPassword: 'jasmine' })).toBe('PASSWORD_TAKEN');
  // Rank is checked first: an admin is refused even with the right password and code.
  expect(await change(admin, { ...forMaster, code: '2468' })).toBe('FORBIDDEN');
  expect(await change(master, { ...forMaster, code: '1111' })).toBe('PASSWORD_WRONG');
  expect(await change(master, { ...forMaster, code: '2468' })).toBeUndefined();
  expect(await change(admin, forAdmins)).toBeUndefined();

  await expect(enter('B', 'jasmine-admin')).rejects.toThrow('ROOM_LOCKED');
  await enter('B', 'orange');
  // The members come in the order A, M, B. B's rejected attempt added nobody, and the new password
  // gives B the same 2 that A has.
  const ranks = [...service.state.room(ROOM).members.values()].map(({ rank }) => rank);
  expect(ranks).toEqual([2, 6, 2]);
});

test("guests who are rejected or wait at a door receive the room's message", async () => {
  const owner = await TestClient.enterAs('owner', service, ROOM);
  const guest = await TestClient.connect(service);
  await guest.request('AUTH', { nickname: 'Guest' });
  // '1' turns the guest away and '2' makes the guest wait. The rejection leaves the connection
  // usable, so the same guest can ask again.
  for (const [room_look_set, op] of [
    ['1', 'ERR'],
    ['2', 'ROOM_GATE_WAIT'],
  ]) {
    const patch = { room_look_set, room_look_msg: 'Friends only' };
    await owner.request('ROOM_SETTINGS_UPDATE', { kind: 'advanced', patch });
    const reply = await guest.request('ROOM_JOIN', { roomNo: ROOM });
    expect(reply).toMatchObject({ op, data: { message: 'Friends only' } });
  }
});
