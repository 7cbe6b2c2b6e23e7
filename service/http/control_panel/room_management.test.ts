import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../../service';
import { TestClient } from '../../test_client';

const ROOM = '1001';
let service: RunningService;
const tokens = { owner: '', stranger: '' };

beforeAll(async () => {
  service = await startService();
  tokens.owner = await signIn('sultan');
  tokens.stranger = await signIn('dalia');
});
afterAll(() => service.close());

async function signIn(name: string): Promise<string> {
  const account = { email: `${name}@example.com`, password: `${name}-1234` };
  return (await ask('POST', '/auth/email/login', account)).token;
}

async function ask(method: string, path: string, body?: object, token = tokens.owner) {
  const reply = await fetch(`${service.url}/v1/cp${path}`, {
    method,
    headers: {
      ...(body && { 'content-type': 'application/json' }),
      authorization: `Bearer ${token}`,
    },
    ...(body && { body: JSON.stringify(body) }),
  });
  return reply.json();
}

const manage = (method: string, path: string, body?: object, token?: string) =>
  ask(method, `/rooms/${ROOM}${path}`, body, token);
const record = async () => (await manage('GET', '/management')).data;

test('only its owner manages a room, and nobody reads its secrets', async () => {
  expect((await manage('GET', '/management', undefined, tokens.stranger)).error).toBe(
    'ROOM_NOT_FOUND',
  );
  expect((await manage('PATCH', '/master', { masterPassword: '12345' })).error).toBe('BAD_INPUT');
  await manage('PATCH', '/master', { masterPassword: '864209' });
  const { room } = await record();
  expect(room).toMatchObject({ masterPasswordSet: true, masterCodeSet: false });
  expect(JSON.stringify(room)).not.toContain('864209');
  const master = await TestClient.enter(service, 'Helper', ROOM, { roomPassword: '864209' });
  expect(service.state.find(master.nameId)?.rank).toBe(6);
  await master.end();
});

test('the owner bans a guest who is inside, forgives them, and bans them from the log', async () => {
  const guest = await TestClient.enter(service, 'Guest', ROOM);
  const witness = await TestClient.enter(service, 'Witness', ROOM);
  const ban = { action: 'ban', nameId: guest.nameId, nickname: 'Guest', minutes: 0, reason: 'x' };
  expect((await manage('POST', '/moderate', ban)).ok).toBe(true);
  expect((await witness.push('ROOM_MOD_EVENT')).data.actorNickname).toBe('مالك الغرفة');
  await expect(TestClient.enter(service, 'Guest', ROOM)).rejects.toThrow('BANNED');

  const [{ id }] = (await record()).bans;
  await manage('POST', '/bans/unban', { id });
  expect((await manage('POST', '/bans/unban', { id })).error).toBe('BAN_NOT_FOUND');
  const again = await TestClient.enter(service, 'Guest', ROOM);
  const visit = (await record()).logs.find(({ name }: { name: string }) => name === 'Guest');
  await manage('POST', '/logs/block', { kind: 'block_pc', ...visit });
  expect(service.state.find(again.nameId)).toBeUndefined();
  await Promise.all([guest.end(), witness.end(), again.end()]);
});

test('who runs the service is out of the reach of a room owner', async () => {
  const manager = await TestClient.enterAs('manager', service, ROOM);
  const kick = { action: 'kick', nameId: manager.nameId, nickname: '', minutes: 0, reason: 'x' };
  expect((await manage('POST', '/moderate', kick)).error).toBe('GLOBAL_AUTHORITY_PROTECTED');
  await manager.end();
});

test('settings and staff change for everybody', async () => {
  await manage('PATCH', '/settings', { talk_setting: '4' });
  expect((await manage('PATCH', '/settings', { owner: '1' })).error).toBe('BAD_INPUT');
  const admin = { name: 'Rami', password: 'long', type: 2, perms: '011', locked: false };
  await manage('POST', '/admins/manage', { action: 'add', ...admin });
  const again = await manage('POST', '/admins/manage', { action: 'add', ...admin });
  expect(again.error).toBe('ADMIN_ALREADY_EXISTS');
  const { room, admins, adminLogs } = await record();
  expect([room.settings.talk_setting, admins[0].name]).toEqual(['4', 'Rami']);
  expect(adminLogs.length).toBeGreaterThan(1);
});

test('the owner lifts a ban of the service, as inside the room', async () => {
  const origin = { address: '', device: 'stolen phone' };
  const by = { by: 'device', actor: 'Admin', actorNameId: 0 } as const;
  const until = Number.POSITIVE_INFINITY;
  service.state.bans.add({ ...by, nameId: 0, nickname: 'Pest', origin, reason: '', until });
  const [{ id }] = (await record()).serverBans;
  expect((await manage('POST', '/bans/unban', { id })).ok).toBe(true);
  expect((await record()).serverBans).toEqual([]);
});
