/*
 * Manages a room through the HTTP API as its owner, while TestClients in the same room show what
 * members experience. Some checks read the state of the service directly, such as whether someone
 * is still a member. The tests share one service and mostly one room, so settings, bans and logs
 * carry over from one test to the next, and clients have to be disconnected at the end of each.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { serviceAuthority } from '../../rooms/rights';
import { type RunningService, startService } from '../../service';
import { TestClient } from '../../test_client';
import { askPanel, signIn } from '../../test_panel';

const ROOM = '1001';
let service: RunningService;
/**
 * Filled in once the service runs: one account owns the room, and the other has no right to it.
 */
const tokens = { owner: '', stranger: '' };

beforeAll(async () => {
  service = await startService();
  tokens.owner = await signIn(service, 'sultan@example.com', 'sultan-1234');
  tokens.stranger = await signIn(service, 'dalia@example.com', 'dalia-1234');
});
afterAll(() => service.close());

/**
 * The default is evaluated at each call, so it is the token that beforeAll has stored by then.
 * Passing undefined, as `manage` does when it gets no token, also selects it.
 */
const ask = (method: string, path: string, body?: object, token = tokens.owner) =>
  askPanel(service, method, path, body, token);
const manage = (method: string, path: string, body?: object, token?: string) =>
  ask(method, `/rooms/${ROOM}${path}`, body, token);
const record = async () => (await manage('GET', '/management')).data;

test('only the owner can manage a room, and nobody can read its passwords', async () => {
  expect((await manage('GET', '/management', undefined, tokens.stranger)).error).toBe(
    'ROOM_NOT_FOUND',
  );
  // Five digits are refused, since a master password has exactly six.
  expect((await manage('PATCH', '/master', { masterPassword: '12345' })).error).toBe('BAD_INPUT');
  await manage('PATCH', '/master', { masterPassword: '864209' });
  const { room } = await record();
  expect(room).toMatchObject({ masterPasswordSet: true, masterCodeSet: false });
  // Searches the whole description as text, so the password would be noticed under any key,
  // including the settings.
  expect(JSON.stringify(room)).not.toContain('864209');
  // Shows that the new password really takes effect: whoever enters with it gets rank 6.
  const master = await TestClient.enter(service, 'Helper', ROOM, { roomPassword: '864209' });
  expect(service.state.findMember(master.nameId)?.rank).toBe(6);
  await master.disconnect();
});

test('an expired room can be viewed, but not managed', async () => {
  const ended = '1003';
  // Viewing requires only ownership, whereas the change below also requires that the room hasn't
  // expired.
  const { data } = await ask('GET', `/rooms/${ended}/management`);
  expect(data.room.number).toBe(ended);
  const change = await ask('PATCH', `/rooms/${ended}/settings`, { talk_setting: '3' });
  expect(change.error).toBe('SERVICE_EXPIRED');
});

test('the owner can ban a member, lift the ban, and ban them again from the log', async () => {
  const guest = await TestClient.enter(service, 'Guest', ROOM);
  // Stays in the room to receive the pushes that the owner's actions cause.
  const witness = await TestClient.enterAs('manager', service, ROOM);
  // The handler uses only `action` and `nameId`. The ban has no end, whatever `minutes` says.
  const ban = { action: 'ban', nameId: guest.nameId, nickname: 'Guest', minutes: 0, reason: 'x' };
  expect((await manage('POST', '/moderate', ban)).ok).toBe(true);
  // Members see a general title for the actor, not a name of the account.
  expect((await witness.nextPush('ROOM_MOD_EVENT')).data.actorNickname).toBe('مالك الغرفة');
  await witness.nextPush('ROOM_ADMIN_EVENT', ({ kind }) => kind === 'blocks');
  await expect(TestClient.enter(service, 'Guest', ROOM)).rejects.toThrow('BANNED');

  const [{ id }] = (await record()).bans;
  await manage('POST', '/bans/unban', { id });
  // Lifting removes the ban, so the same id is unknown the second time.
  expect((await manage('POST', '/bans/unban', { id })).error).toBe('BAN_NOT_FOUND');
  const again = await TestClient.enter(service, 'Guest', ROOM);
  const visit = (await record()).logs.find(({ name }: { name: string }) => name === 'Guest');
  // Sends the log entry back as it is, so this ban is made from what was recorded about the visit,
  // not from the id of a member.
  await manage('POST', '/logs/block', { kind: 'block_pc', ...visit });
  await manage('DELETE', '/logs?kind=admin');
  // The kind `admin` in the request corresponds to the log that the room calls `reports`.
  await witness.nextPush('ROOM_ADMIN_EVENT', ({ kind }) => kind === 'reports');
  expect(service.state.findMember(again.nameId)).toBeUndefined();
  await Promise.all([guest.disconnect(), witness.disconnect(), again.disconnect()]);
});

test('a ban removes every name on the device, but members with the rank of an owner only if they are chosen', async () => {
  // Everyone enters with the same install id, which is what lets a ban of one name reach the
  // others.
  const enter = (name: string, namePassword = '') =>
    TestClient.enter(service, name, ROOM, { namePassword }, 'shared phone');
  const [target, sameDevice, owner] = [
    await enter('Troll'),
    await enter('Ghost'),
    await enter('سلطان', 'owner'),
  ];
  const ban = ({ nameId }: TestClient) => manage('POST', '/moderate', { action: 'ban', nameId });
  expect((await ban(target)).ok).toBe(true);
  for (const client of [target, sameDevice]) {
    expect((await client.nextPush('ROOM_LEAVE')).data.reason).toBe('banned');
  }
  // Sharing the banned device isn't enough to remove a member with the rank of an owner.
  expect(service.state.findMember(owner.nameId)).toBeDefined();
  // Now the same member is the chosen target, whom the ban removes directly.
  expect((await ban(owner)).ok).toBe(true);
  expect((await owner.nextPush('ROOM_LEAVE')).data.reason).toBe('banned');
  await Promise.all([target, sameDevice, owner].map((client) => client.disconnect()));
});

test("a room owner can't moderate service staff", async () => {
  const manager = await TestClient.enterAs('manager', service, ROOM);
  const kick = { action: 'kick', nameId: manager.nameId, nickname: '', minutes: 0, reason: 'x' };
  // The refusal comes before any action, so the manager remains in the room and has to be
  // disconnected by the test.
  expect((await manage('POST', '/moderate', kick)).error).toBe('GLOBAL_AUTHORITY_PROTECTED');
  await manager.disconnect();
});

test('the owner can change the settings and the staff accounts', async () => {
  await manage('PATCH', '/settings', { talk_setting: '4' });
  // No section of the settings has a key `owner`, so it can't be changed this way.
  expect((await manage('PATCH', '/settings', { owner: '1' })).error).toBe('BAD_INPUT');
  const admin = { name: 'Rami', password: 'long', type: 2, perms: '011', locked: false };
  await manage('POST', '/admins/manage', { action: 'add', ...admin });
  const again = await manage('POST', '/admins/manage', { action: 'add', ...admin });
  expect(again.error).toBe('ADMIN_ALREADY_EXISTS');
  const [{ id }] = (await record()).admins;
  // The later properties override those of `admin`: the action becomes `update` and the type goes
  // from 2 to 5.
  await manage('POST', '/admins/manage', { ...admin, action: 'update', id, type: 5 });
  const { room, admins, adminLogs } = await record();
  expect(room.settings.talk_setting).toBe('4');
  expect(admins[0]).toMatchObject({ name: 'Rami', type: 5 });
  expect(adminLogs.length).toBeGreaterThan(1);
});

test('a room owner can see and lift only those service-wide bans that they imposed themselves', async () => {
  const { accounts, names, bans } = service.state;
  const origin = { address: '', device: 'stolen phone' };
  const ban = { by: 'device', nameId: 0, origin, reason: '' } as const;
  const until = Number.POSITIVE_INFINITY;
  const { names: own } = accounts.findByEmail('sultan@example.com')!;
  // Takes the first of the account's names, which serves as the one that imposed a ban.
  const [ownNameId] = own.keys();
  const actor = { nickname: 'x', origin, authority: serviceAuthority(8) };
  // Both bans go directly into the service-wide list, and differ in who imposed them: a name of
  // this account, then one that it doesn't own. The order matters, because the test refers to the
  // second as `service-2`.
  bans.add({ ...actor, nameId: ownNameId! }, { ...ban, nickname: 'Own', until });
  bans.add({ ...actor, nameId: 106 }, { ...ban, nickname: 'Other', until });
  const shown = async () => (await record()).serverBans;
  const lift = async (id: string) => (await manage('POST', '/bans/unban', { id })).error;

  const [{ id, name }, ...others] = await shown();
  expect([name, others]).toEqual(['Own', []]);
  // A hidden ban gives the same error as one that doesn't exist, so its existence isn't revealed.
  expect(await lift('service-2')).toBe('BAN_NOT_FOUND');
  expect(await lift(id)).toBeUndefined();

  // Service staff see all service bans.
  names.get(ownNameId!)!.serviceRank = 8;
  // The account's own ban was lifted above, so only the other one is left to appear.
  expect(await shown()).toMatchObject([{ id: 'service-2', name: 'Other' }]);
  expect(await lift('service-2')).toBeUndefined();
});
