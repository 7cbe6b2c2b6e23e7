/*
 * Checks who may manage staff accounts, settings, logs and bans of a room, by sending requests
 * from clients of different ranks and comparing the replies and pushes. One service and one owner
 * client serve the whole run, and most tests use the same room. Accounts, settings and log entries
 * therefore stay for later tests, and the test of log pages needs the entries that an earlier test
 * leaves. Names for new accounts must differ from those already added.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { roomAuthority } from '../rooms/rights';
import { type RunningService, startService } from '../service';
import { TestClient } from '../test_client';

const ROOM = '2003';
const NOTHING = '000000000000000';
let service: RunningService;
let owner: TestClient;

beforeAll(async () => {
  service = await startService();
  owner = await TestClient.enterAs('owner', service, ROOM);
});
afterAll(() => service.close());

/**
 * Builds a string of rights with 1 at the given places, counted from 0: `withRights(1, 7)` gives
 * 010000010000000.
 */
const withRights = (...places: number[]) =>
  [...NOTHING].map((_, place) => (places.includes(place) ? '1' : '0')).join('');

/**
 * The password is the one that clients pass as `roomPassword` to enter with the rank of the
 * account.
 */
const account = (name: string, roleCode: number, perms: string) => ({
  name,
  roleCode,
  perms,
  password: 'secret',
  locked: false,
});

/**
 * Undefined means that the reply carried no code, which the tests take as success.
 */
async function codeOf(client: TestClient, op: string, data: object): Promise<string | undefined> {
  return (await client.request(op, data)).data.code;
}

async function read(client: TestClient, kind: string, page = 1, pageSize = 100) {
  return (await client.request('ROOM_ADMIN_DATA_GET', { kind, page, pageSize })).data;
}

const add = (client: TestClient, data: object) =>
  codeOf(client, 'ROOM_ADMIN_MANAGE', { action: 'add', ...data });

test('an admin has exactly the rights that were selected, and changes apply immediately', async () => {
  expect(await add(owner, account('Huda', 2, withRights(2)))).toBeUndefined();
  const guest = await TestClient.enter(service, 'Guest 1', ROOM);
  const huda = await TestClient.enter(service, 'Huda', ROOM, { roomPassword: 'secret' });
  const target = { targetNameId: guest.nameId };
  // The right at place 2 covers neither muting nor reading the logs. Both work after the update to
  // places 1 and 7.
  expect(await codeOf(huda, 'ROOM_MOD', { action: 'mute', ...target })).toBe(
    'PERMISSION_MUTE_REQUIRED',
  );
  expect((await read(huda, 'logs')).code).toBe('FORBIDDEN');

  const { items } = await read(owner, 'admins');
  expect(items[0]).toMatchObject({ name: 'Huda', type: 2, perms: withRights(2), locked: false });
  const change = { adminId: items[0].id, ...account('Huda', 2, withRights(1, 7)), password: '' };
  await owner.request('ROOM_ADMIN_MANAGE', { action: 'update', ...change });
  // Huda stays connected during the update. Waiting for this push makes sure that the requests
  // below are judged by her new rights.
  expect((await huda.nextPush('ROOM_AUTHORITY')).data.authority).toMatchObject({ rank: 2 });
  expect(await codeOf(huda, 'ROOM_MOD', { action: 'mute', ...target })).toBeUndefined();
  expect(await codeOf(huda, 'ROOM_MOD', { action: 'kick', ...target })).toBe(
    'PERMISSION_KICK_REQUIRED',
  );
  expect((await read(huda, 'logs')).items.length).toBeGreaterThan(2);

  await owner.request('ROOM_ADMIN_MANAGE', { action: 'delete', ...change });
  // Deleting the account takes the rank away at once, without ending her connection.
  await huda.nextPush('ROOM_AUTHORITY', ({ authority }) => authority.rank === 0);
  await Promise.all([huda.disconnect(), guest.disconnect()]);
});

test('a demoted admin loses the mic and the camera, and receives pending door requests once promoted again', async () => {
  const room = '4002';
  const master = await TestClient.enterAs('master', service, room);
  const save = (kind: string, patch: object) =>
    master.request('ROOM_SETTINGS_UPDATE', { kind, patch });
  await save('voice', { talk_setting: '2' });
  await save('webcam', { cam_set1: '2' });
  await save('advanced', { room_look_set: '2' });
  const { items } = await read(master, 'admins');
  const { id } = items.find((one: { name: string }) => one.name === 'Karim');
  // Uses `karim`, which is declared further down. That works because the first call comes after
  // the declaration; an earlier call would throw a ReferenceError. Waiting for Karim's own push
  // makes sure that the new rank is in force.
  const changeRank = async (roleCode: number) => {
    const change = { action: 'update', adminId: id, ...account('Karim', roleCode, NOTHING) };
    await master.request('ROOM_ADMIN_MANAGE', change);
    await karim.nextPush('ROOM_AUTHORITY', ({ authority }) => authority.rank === roleCode);
  };
  const karim = await TestClient.enterAs('admin', service, room);
  const applicant = await TestClient.enter(service, 'Over', room);
  await karim.nextPush('ROOM_GATE_REQUEST');
  await karim.request('MIC_REQUEST');
  await karim.request('ROOM_SELF_STATE', { action: 'camera_on', value: true });

  // Drops what Karim has received so far, so that the pushes expected below are results of the
  // demotion and not of his entry or his earlier requests.
  karim.messages.length = 0;
  await changeRank(1);
  await karim.nextPush('MIC_STATE', ({ holders }) => holders.length === 0);
  await karim.nextPush('ROOM_SELF_STATE_EVENT', ({ action }) => action === 'camera_off');
  await applicant.disconnect();
  // Shows that the service has handled the departure of 'Over' before the next applicant arrives.
  // Both happen while Karim has the lower rank.
  await master.nextPush('ROOM_GATE_EVENT');
  const waiting = await TestClient.enter(service, 'Waiting', room);

  await changeRank(2);
  // The first request after the promotion must be from 'Waiting', who is still at the door, and
  // not from 'Over', who has left.
  const { requester } = (await karim.nextPush('ROOM_GATE_REQUEST')).data;
  expect(requester.nickname).toBe('Waiting');
  await Promise.all([master, karim, waiting].map((client) => client.disconnect()));
});

test('nobody can manage ranks or grant rights beyond their own', async () => {
  await add(owner, account('Chief', 3, withRights(2, 8, 10)));
  const chief = await TestClient.enter(service, 'Chief', ROOM, { roomPassword: 'secret' });
  const { items } = await read(chief, 'admins');
  const idOf = (name: string) => items.find((one: { name: string }) => one.name === name).id;
  const update = (name: string, roleCode: number, perms: string) => {
    const change = { action: 'update', adminId: idOf(name), ...account(name, roleCode, perms) };
    return codeOf(chief, 'ROOM_ADMIN_MANAGE', change);
  };

  expect(await add(chief, account('A', 2, withRights(2)))).toBeUndefined();
  // The chief has rank 3 and may add rank 2, but not a second rank 3. The next line fails for
  // another reason: the chief lacks the right at place 0.
  expect(await add(chief, account('B', 3, withRights(2)))).toBe('FORBIDDEN');
  expect(await add(chief, account('C', 2, withRights(0)))).toBe('FORBIDDEN');
  // The chief must be allowed to manage both the current and the new rank of an account.
  expect(await update('Dalia', 2, NOTHING)).toBe('FORBIDDEN');
  expect(await update('Karim', 4, NOTHING)).toBe('FORBIDDEN');
  // An account may keep rights that the chief doesn't have.
  expect(await update('Karim', 2, withRights(1, 2, 3, 4, 5))).toBeUndefined();

  // Surrounding spaces and capitals don't get a forbidden name through. Likewise, 'chief' collides
  // with the existing 'Chief' below.
  expect(await add(owner, account(' MASTER ', 2, NOTHING))).toBe('BAD_NAME');
  expect(await add(owner, account('chief', 2, NOTHING))).toBe('ADMIN_ALREADY_EXISTS');
  expect(await add(owner, { ...account('D', 2, NOTHING), password: 'abc' })).toBe('BAD_PASSWORD');
  await chief.disconnect();
});

test('a master with the higher of the two master ranks keeps it when their account is edited in the room', async () => {
  const { staff } = service.state.room(ROOM);
  const master = account('Samar', 5, NOTHING);
  // Adds the account through the room's staff with the authority of rank 10, not by a request from
  // the owner. The returned id addresses the account in the updates below.
  const adminId = staff.change(roomAuthority(10), { ...master, action: 'add' });
  const samar = await TestClient.enter(service, 'Samar', ROOM, { roomPassword: 'secret' });
  const authorityAfter = async (change: object) => {
    // `change` comes last, so that its role code replaces the 5 from `master`.
    await owner.request('ROOM_ADMIN_MANAGE', { ...master, action: 'update', adminId, ...change });
    return (await samar.nextPush('ROOM_AUTHORITY')).data.authority;
  };
  // The update asks for 4, the lower master rank, and the account stays at 5. A real demotion to 3
  // does apply further down, and resets the color to '0'.
  expect(await authorityAfter({ roleCode: 4 })).toMatchObject({ rank: 5, colorTp: '0' });
  expect(await authorityAfter({ roleCode: 4, masterColorCode: '3' })).toMatchObject({
    colorTp: '3',
  });
  type ReceivedMember = { nameId: number; colorTp?: string };
  const hasNewColor = ({ nameId, colorTp }: ReceivedMember) =>
    nameId === samar.nameId && colorTp === '3';
  // The other members must see the new color too, not just Samar.
  await owner.nextPush('PRESENCE_STATE', ({ members }) => members.some(hasNewColor));
  expect(await authorityAfter({ roleCode: 3 })).toMatchObject({ rank: 3, colorTp: '0' });
  await samar.disconnect();
});

test('the owner decides whether masters may add masters and change the settings', async () => {
  const dalia = await TestClient.enterAs('master', service, ROOM);
  const save = (client: TestClient, patch: object) =>
    codeOf(client, 'ROOM_SETTINGS_UPDATE', { kind: 'advanced', patch });
  expect(await add(dalia, account('First', 4, NOTHING))).toBeUndefined();
  // Dalia may switch this off herself, and is then bound by it: she can still add rank 3, but no
  // rank 4. The owner is not affected.
  expect(await save(dalia, { master_add: '0' })).toBeUndefined();
  expect(await add(dalia, account('Second', 4, NOTHING))).toBe('FORBIDDEN');
  expect(await add(dalia, account('Second', 3, NOTHING))).toBeUndefined();
  expect(await add(owner, account('Third', 4, NOTHING))).toBeUndefined();
  expect(await save(owner, { master_set: '0' })).toBeUndefined();
  // A master can't undo the owner's decision, because changing this setting is itself a change of
  // the settings.
  expect(await save(dalia, { master_set: '1' })).toBe('FORBIDDEN');
  await dalia.disconnect();
});

test("a guest who uses an admin's name is disconnected when the admin enters", async () => {
  await add(owner, account('Lubna', 2, NOTHING));
  const enter = (device: string, password = {}) =>
    TestClient.enter(service, 'Lubna', ROOM, password, device);
  const guest = await enter('his phone');
  const lubna = await enter('her phone', { roomPassword: 'secret' });
  expect(service.state.findMember(lubna.nameId)?.rank).toBe(2);
  expect((await guest.nextPush('ERR')).data.code).toBe('SESSION_REPLACED');
  // The name stays taken while Lubna is connected, so the guest can't simply come back and replace
  // her.
  await expect(enter('his phone')).rejects.toThrow('NAME_ACTIVE_ELSEWHERE');
  await Promise.all([guest, lubna].map((client) => client.disconnect()));
});

test('a staff account that is locked to one device gives no rights on another device', async () => {
  await add(owner, { ...account('Locked', 2, NOTHING), locked: true });
  const rankOn = async (device: string) => {
    const password = { roomPassword: 'secret' };
    const client = await TestClient.enter(service, 'Locked', ROOM, password, device);
    // Must be read before the client leaves, because the lookup finds members by their presence.
    const rank = service.state.findMember(client.nameId)?.rank;
    await client.request('ROOM_LEAVE');
    await client.disconnect();
    return rank;
  };
  // The elements are awaited one after another, and the order matters. The first entry ties the
  // account to the phone, the tablet then gets rank 0 despite the right password, and the last
  // entry shows that the tablet has not taken over the lock.
  expect([await rankOn('phone'), await rankOn('tablet'), await rankOn('phone')]).toEqual([2, 0, 2]);
});

test('a member who has left can be banned through the entry log, and unbanned through the list of bans', async () => {
  const enter = () => TestClient.enter(service, 'Noise', ROOM, {}, 'noisy phone');
  await (await enter()).disconnect();
  await owner.nextPush('ROOM_ADMIN_EVENT', ({ kind }) => kind === 'logs');
  const latest = async () => (await read(owner, 'logs')).items[0];
  // Polls because the end of a visit may be recorded a little after the client has disconnected.
  await expect.poll(latest).toMatchObject({ name: 'Noise', open: false });
  const visit = await latest();
  // The name of the device must not reach the owner in any field. The ban below sends back the
  // `device` value from the log as it was received.
  expect(JSON.stringify(visit)).not.toContain('noisy phone');
  await enter();
  const { name, ip, device } = visit;
  const ban = { action: 'block_pc', name, ip, device };
  expect((await owner.request('ROOM_ADMIN_LOG_ACTION', ban)).op).toBe('ROOM_ADMIN_LOG_ACTION_OK');
  await expect(enter()).rejects.toThrow('BANNED');

  const { items } = await read(owner, 'blocks');
  expect(items).toMatchObject([{ name: 'Noise', scope: 'BLOCK_ID', admin: 'سلطان' }]);
  const karim = await TestClient.enterAs('admin', service, ROOM);
  const lift = (client: TestClient) => codeOf(client, 'ROOM_UNBAN_ENTRY', { id: items[0].id });
  expect(await lift(karim)).toBe('PERMISSION_UNBAN_REQUIRED');
  expect(await lift(owner)).toBeUndefined();
  // The ban is gone after the first call, so lifting it again is an error and not a silent
  // success.
  expect(await lift(owner)).toBe('BAN_NOT_FOUND');
  await (await enter()).disconnect();
  await karim.disconnect();
});

test('the log hides the address and the device of service staff', async () => {
  const manager = await TestClient.enterAs('manager', service, ROOM);
  for (const serviceRank of [8, 10]) {
    // Sets the rank directly in the service's state, so that the next entry under this name is
    // logged with it. The first connection is needed for its `nameId`.
    service.state.names.get(manager.nameId)!.serviceRank = serviceRank;
    await (await TestClient.enterAs('manager', service, ROOM)).disconnect();
    const { items } = await read(owner, 'logs');
    expect(items[0]).toMatchObject({ type: serviceRank, ipMasked: 'hidden' });
    expect(items[0].ip).toBeUndefined();
  }
  await manager.disconnect();
});

test('logs are sent one page at a time, and can be cleared', async () => {
  const [first, second] = [await read(owner, 'reports', 1, 2), await read(owner, 'reports', 2, 2)];
  expect([first.items.length, first.hasNext]).toEqual([2, true]);
  // Left by the earlier test in which the owner banned and unbanned 'Noise', so this test fails if
  // it runs alone.
  expect(first.items[0]).toMatchObject({ admin: 'سلطان', action: '11', target: 'Noise' });
  expect(second.items[0]).not.toEqual(first.items[0]);
  // The entries read as 'reports' are cleared under the type 'alogs'.
  await owner.request('ROOM_LOG_CLEAR', { type: 'alogs' });
  expect(await read(owner, 'reports')).toMatchObject({ items: [], hasNext: false });
});

test('only service staff can see and lift bans that apply to all rooms', async () => {
  const [manager, master] = await Promise.all([
    TestClient.enterAs('manager', service, ROOM),
    TestClient.enterAs('master', service, ROOM),
  ]);
  const enter = (room: string) => TestClient.enter(service, 'Pest', room, {}, 'pest phone');
  // The id is used again for the second ban, after the guest has re-entered, so it must stay the
  // same across visits.
  const { nameId: targetNameId } = await enter(ROOM);
  const ban = (client: TestClient, action: string) =>
    codeOf(client, 'ROOM_MOD', { action, targetNameId });
  const bans = async (client: TestClient) => (await read(client, 'blocks')).items;
  const lift = (client: TestClient, id: string) => codeOf(client, 'ROOM_UNBAN_ENTRY', { id });

  expect(await ban(owner, 'final_ban')).toBe('FINAL_BAN_REQUIRES_RANK_8');
  expect(await ban(owner, 'band_pc')).toBeUndefined();
  await expect(enter(ROOM)).rejects.toThrow('BANNED');
  // The owner's ban closes this room but leaves room 1003 open. The manager's final ban below
  // closes that one too.
  await (await enter('1003')).disconnect();
  const [atServer] = await bans(owner);
  expect(atServer).toMatchObject({ name: 'Pest', scope: 'BAND_PC' });
  expect(await lift(master, atServer.id)).toBe('PERMISSION_UNBAN_REQUIRED');
  // Names the guest by nickname, with 0 in place of an id. This way is closed to the master as
  // well, with a code of its own.
  const byName = { action: 'unband_pc', targetNameId: 0, targetNickname: 'Pest' };
  expect(await codeOf(master, 'ROOM_MOD', byName)).toBe('SERVER_UNBAN_REQUIRES_RANK_6_OR_8');
  expect(await lift(owner, atServer.id)).toBeUndefined();

  await enter(ROOM);
  expect(await ban(manager, 'final_ban')).toBeUndefined();
  await expect(enter('1003')).rejects.toThrow('BANNED');
  // The owner isn't even shown the ban for all rooms. Lifting it with the id from the manager's
  // list must fail too, so hiding it is not the only protection.
  expect(await bans(owner)).toEqual([]);
  const [ofService] = await bans(manager);
  expect(await lift(owner, ofService.id)).toBe('PERMISSION_UNBAN_REQUIRED');
  expect(await lift(manager, ofService.id)).toBeUndefined();
  await Promise.all([
    (await enter('1003')).disconnect(),
    manager.disconnect(),
    master.disconnect(),
  ]);
});
