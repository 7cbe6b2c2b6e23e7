/*
 * Runs real clients against one service and checks who may do what in a room: moderation, timed
 * restrictions, bans, protected names, passwords and the door. A client sends a request and reads
 * its reply, then waits for the pushes that the change caused on the other connections. Time is
 * moved by handing a later moment to the state's tick. All tests share the service, so each relies
 * on what earlier ones left in the room it uses.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from './service';
import { TestClient } from './test_client';

let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

const STAFF = {
  owner: ['سلطان', 'owner'],
  master: ['Dalia', 'master'],
  admin: ['Karim', 'admin'],
  member: ['نورة', 'member'],
  manager: ['المدير العام', 'manager'],
} as const;

/**
 * Picks nickname and name password by role: enter('admin', room) joins as Karim with the password
 * admin.
 */
const enter = (who: keyof typeof STAFF, room: string) =>
  TestClient.enter(service, STAFF[who][0], room, { namePassword: STAFF[who][1] });

test('a moderator warns, stops, pulls from the mic and sends out a guest', async () => {
  const room = '2001';
  const admin = await enter('admin', room);
  const guest = await TestClient.enter(service, 'Guest', room);
  const target = { targetNameId: guest.nameId };

  await admin.request('USER_WARNING', { ...target, message: 'هدوء من فضلك' });
  expect((await guest.push('USER_WARNING_EVENT')).data).toMatchObject({
    ...target,
    actorNickname: 'Karim',
    message: 'هدوء من فضلك',
  });

  await guest.request('MIC_REQUEST');
  await admin.request('ROOM_MOD', { action: 'mic_pull', ...target });
  // An earlier MIC_STATE may still list the guest as holder, so the predicate waits for the one
  // with no holders.
  await guest.push('MIC_STATE', ({ holders }) => holders.length === 0);

  await admin.request('ROOM_MOD', { action: 'mute', ...target, durationSec: 60 });
  const refused = await guest.request('CHAT_SEND', { text: 'hi' });
  const words = 'You are muted in this room';
  expect(refused).toMatchObject({ op: 'ERR', data: { code: 'MUTED', message: words } });
  // The mute lasts 60 seconds and the tick is told that 61 have passed, so the restriction is
  // lifted without a wait.
  service.state.tick(Date.now() + 61_000);
  expect((await guest.request('CHAT_SEND', { text: 'hi again' })).op).toBe('CHAT_SEND_OK');

  await admin.request('ROOM_MOD', { action: 'kick', ...target });
  expect((await guest.push('ROOM_LEAVE')).data).toMatchObject({ roomNo: room, reason: 'kicked' });
  // The mic pull and the mute may have left events with the same op unread, so the predicate picks
  // the one about the kick.
  const event = await admin.push('ROOM_MOD_EVENT', ({ action }) => action === 'kick');
  expect(event.data).toMatchObject({ ...target, targetNickname: 'Guest', actorNickname: 'Karim' });
  const { data } = await admin.request('PRESENCE_GET');
  expect(data.members).toHaveLength(1);
  // The next test enters room 2001 again under the same names, so both connections are closed
  // here.
  await Promise.all([admin.end(), guest.end()]);
});

test('a mute outlasts a new connection and is no part of a camera ban', async () => {
  const room = '2001';
  const admin = await enter('admin', room);
  const guest = await TestClient.enter(service, 'Guest', room);
  const moderate = (action: string, durationSec: number) =>
    admin.request('ROOM_MOD', { action, targetNameId: guest.nameId, durationSec });
  await moderate('mute', 600);
  await moderate('camera_disable', 60);
  await guest.end();

  // The room keeps restrictions by name id and hands them to whoever joins with it, so this new
  // connection starts with both measures in force.
  const back = await TestClient.enter(service, 'Guest', room);
  const write = async () => (await back.request('CHAT_SEND', { text: 'hi' })).data.code;
  const show = async () =>
    (await back.request('ROOM_SELF_STATE', { action: 'camera_on', value: true })).data.code;
  expect([await write(), await show()]).toEqual(['MUTED', 'CAMERA_DISABLED']);
  // After 61 seconds the camera ban of 60 has run out and the mute of 600 has not, so writing
  // still fails while the camera reply carries no error code. The second tick, at 601 seconds,
  // ends the mute too.
  service.state.tick(Date.now() + 61_000);
  expect([await write(), await show()]).toEqual(['MUTED', undefined]);
  service.state.tick(Date.now() + 601_000);
  expect(await write()).toBeUndefined();
  await Promise.all([admin.end(), back.end()]);
});

test('rank and permissions decide who may act on whom', async () => {
  const room = '2003';
  const [owner, master, admin, member, manager] = await Promise.all([
    enter('owner', room),
    enter('master', room),
    enter('admin', room),
    enter('member', room),
    enter('manager', room),
  ]);
  // Each row is an actor, an action, a target and the code of the rule that must stop it. The code
  // matters as much as the refusal: kicking the higher master fails on rank, while kicking the
  // owner has a code of its own.
  const cases = [
    [member, 'kick', admin, 'MODERATOR_REQUIRED'],
    [admin, 'block_pc', member, 'PERMISSION_BLOCK_DEVICE_REQUIRED'],
    [admin, 'kick', master, 'TARGET_RANK_NOT_LOWER'],
    [master, 'kick', owner, 'OWNER_PROTECTED'],
    [master, 'band_pc', member, 'SERVER_BAN_REQUIRES_ROOT'],
    [owner, 'final_ban', member, 'FINAL_BAN_REQUIRES_RANK_8'],
    [owner, 'owner_write_lock_on', member, 'FORBIDDEN'],
  ] as const;
  for (const [actor, action, target, code] of cases) {
    const reply = await actor.request('ROOM_MOD', { action, targetNameId: target.nameId });
    expect(reply.data.code, action).toBe(code);
  }
  // None of the refused actions may have removed anybody, so all five who entered are still
  // members.
  expect(service.state.room(room).members.size).toBe(5);

  const patch = { talk_setting: '4' };
  const update = { kind: 'voice', patch };
  expect((await admin.request('ROOM_SETTINGS_UPDATE', update)).data.code).toBe('FORBIDDEN');
  await owner.request('ROOM_SETTINGS_UPDATE', update);
  const updated = await member.push('ROOM_SETTINGS_UPDATED');
  // The number of slots is derived from the setting: talk_setting '4' gives 4, any other value
  // gives 1.
  expect(updated.data.room).toMatchObject({ ...patch, micSlots: 4 });

  // The lock covers the whole room: the request targets name id 0, and the master, whom it does
  // not name, can no longer write. The manager succeeds with the action that was FORBIDDEN to the
  // owner above.
  await manager.request('ROOM_MOD', { action: 'owner_write_lock_on', targetNameId: 0 });
  expect((await master.request('CHAT_SEND', { text: 'x' })).data.code).toBe(
    'ROOM_WRITE_LOCKED_BY_OWNER',
  );
  await Promise.all([owner, master, admin, member, manager].map((client) => client.end()));
});

test('a device ban holds for every name of that device until it is lifted', async () => {
  const room = '4001';
  const master = await enter('master', room);
  // The last argument is the device id, which the ban goes by in the rest of this test.
  const guest = await TestClient.enter(service, 'Noise', room, {}, 'phone');
  const target = { targetNameId: guest.nameId, targetNickname: 'Noise' };
  await master.request('ROOM_MOD', { action: 'block_pc', ...target });
  expect((await guest.push('ROOM_LEAVE')).data.reason).toBe('block_pc');

  await expect(TestClient.enter(service, 'Other', room, {}, 'phone')).rejects.toThrow('BANNED');
  // A different device still gets in, so the ban does not close the room to guests in general.
  await TestClient.enter(service, 'Neighbour', room, {}, 'another phone');
  // Noise has already been sent out, so the ban is lifted by the name id and nickname it was made
  // with. That also frees the phone for Other.
  await master.request('ROOM_MOD', { action: 'unblock_pc', ...target });
  await TestClient.enter(service, 'Other', room, {}, 'phone');
});

test('a protected name needs its password once on each device', async () => {
  const room = '4002';
  const join = (namePassword?: string, device = 'my phone') =>
    TestClient.enter(service, 'youssef', room, namePassword ? { namePassword } : {}, device);

  await expect(join()).rejects.toThrow('NAME_PASSWORD_REQUIRED');
  // Two spaces stand where the protected name has one, and it still asks for the password.
  await expect(TestClient.enter(service, 'المدير  العام', room)).rejects.toThrow(
    'NAME_PASSWORD_REQUIRED',
  );
  await expect(join('guess')).rejects.toThrow('NAME_PASSWORD_INVALID');
  const first = await join('member');
  expect(first.nameId).toBe(105);
  // The right password is not enough while the name is in use on another device.
  await expect(join('member', 'other phone')).rejects.toThrow('NAME_ACTIVE_ELSEWHERE');
  // The same device again: a connection that was lost without a word gives way.
  const second = await join();
  // The second join gave no password, because the first had confirmed the name on this device. The
  // service must close the older connection, and the list may hold the name only once.
  expect(await first.hungUp()).toBe(true);
  expect((await second.request('PRESENCE_GET')).data.members).toHaveLength(1);
});

test('a locked room opens with its password', async () => {
  const join = (passwords = {}) => TestClient.enter(service, 'Visitor', '2002', passwords);
  await expect(join()).rejects.toThrow('ROOM_LOCKED');
  await expect(join({ roomPassword: 'wrong' })).rejects.toThrow('ROOM_LOCKED');
  const visitor = await join({ roomPassword: 'jasmine' });
  const { data } = await visitor.request('ROOM_SETTINGS_GET');
  // This password does more than open the room: Visitor comes out with rank 1, from the source
  // 'member'.
  expect(data.selfAuthority).toMatchObject({ rank: 1, source: 'member' });
});

test('at a door a moderator decides', async () => {
  const room = '3001';
  const knock = (nickname: string) => TestClient.enter(service, nickname, room);
  // Entering succeeds for the client although it is only waiting at the door, which is why the
  // next request finds it in no room.
  const patient = await knock('Patient');
  expect((await patient.request('PRESENCE_GET')).data.code).toBe('NOT_IN_ROOM');

  // Who came before the moderator is not forgotten.
  const admin = await enter('admin', room);
  const request = await admin.push('ROOM_GATE_REQUEST');
  expect(request.data.requester.nickname).toBe('Patient');
  const { requestId } = request.data;
  await admin.request('ROOM_GATE_DECIDE', { requestId, action: 'accept' });
  // The accepted client learns of it through the room's state, which lists the admin and the
  // patient.
  expect((await patient.push('ROOM_STATE')).data.members).toHaveLength(2);
  const outcome = await admin.push('ROOM_GATE_EVENT');
  expect(outcome.data).toMatchObject({ requestId, status: 'accepted' });

  const refused = await knock('Refused');
  const second = (await admin.push('ROOM_GATE_REQUEST')).data.requestId;
  await admin.request('ROOM_GATE_DECIDE', { requestId: second, action: 'reject' });
  expect((await refused.push('ROOM_GATE_EVENT')).data.status).toBe('rejected');

  const impatient = await knock('Impatient');
  // Waiting for the request first makes sure that the door has it before the client leaves, so
  // there is something to cancel.
  await admin.push('ROOM_GATE_REQUEST');
  await impatient.end();
  // The outcome for Refused may still be unread, so the predicate waits for the cancelled one.
  await admin.push('ROOM_GATE_EVENT', ({ status }) => status === 'cancelled');
});

test('a request at the door is the connection’s own', async () => {
  const room = '3001';
  const lost = await TestClient.enter(service, 'Traveller', room);
  const back = await TestClient.enter(service, 'Traveller', room);
  // Both connections so far share a name and a device, so the end of the older one must not
  // withdraw the request of the newer.
  await lost.end();
  const namesake = await TestClient.enter(service, 'Traveller', room, {}, 'another phone');

  const admin = await enter('admin', room);
  const requests = [await admin.push('ROOM_GATE_REQUEST'), await admin.push('ROOM_GATE_REQUEST')];
  // Requests arrive in the order of knocking: the first belongs to back, the second to the
  // namesake on another phone.
  const [first, second] = requests.map(({ data }) => ({
    requestId: data.requestId,
    action: 'accept',
  }));
  expect((await admin.request('ROOM_GATE_DECIDE', first)).op).toBe('ROOM_GATE_DECIDE_OK');
  await back.push('ROOM_STATE');
  // A room has each name once: the second is told, and does not wait on.
  const taken = await admin.request('ROOM_GATE_DECIDE', second);
  expect(taken.data.code).toBe('NAME_ACTIVE_ELSEWHERE');
  expect((await namesake.push('ROOM_GATE_EVENT')).data.status).toBe('rejected');
  await Promise.all([admin.end(), back.end(), namesake.end()]);
});
