import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { account } from '../../../account/account';
import { loginProfiles } from '../../../account/login_profiles';
import { OwnNames } from '../../../account/owned/own_names';
import { en } from '../../../i18n/en';
import { model } from '../../../model/model';
import { type FakePlatform, fakePlatform } from '../../../platform/fake/fake_platform';
import { reply } from '../../../platform/fake/network';
import type { HttpReply } from '../../../platform/network';
import { setPlatform } from '../../../platform/platform';
import { pendingTasks } from '../../../ui/pending_tasks';
import { showFailure, showNotice } from '../../../ui/snack_bars';
import { RoomLogin } from '../../entry/room_login';

vi.mock('../../../ui/snack_bars');

const NAMES = [
  { id: 7, nickname: 'Moon', date_begin: '2025-01-01', uses: 3, image: 2 },
  { id: 'a/b', name: 'amber', date_begin: '2025-03-01', date_end: '31/12/2020', uses: '-5' },
  { id: 9, nickname: 'Zed', date_begin: '2025-02-01', stor: 7 },
  { id: 10, nickname: '', name: 'unused' },
];

let device: FakePlatform;
let names: OwnNames;
let requests: string[];
let respond: (request: string) => HttpReply;
let user: { id: number; username: string };

beforeEach(async () => {
  device = fakePlatform();
  setPlatform(device);
  requests = [];
  user = { id: 1, username: 'Amal' };
  respond = () => reply({ ok: true, data: NAMES, token: 'T' });
  device.network.onHttp = ({ method, url }) => {
    const path = url.replace('https://api.test/v1/cp', '');
    if (path === '/me') return reply({ ok: true, data: user });
    if (method !== 'GET') requests.push(`${method} ${path}`);
    return respond(path);
  };
  await account.signIn('T1');
  names = new OwnNames();
  await names.list.open();
});

// Waits until local changes no longer replace the server's data.
afterEach(() => device.clock.advance(10_000));

const shownNicknames = () => names.visibleNames.map(({ nickname }) => nickname);
const findName = (wanted: string) => names.list.items.find(({ nickname }) => nickname === wanted)!;

test('names can be searched and sorted, and pinned names stay on top', async () => {
  expect(shownNicknames()).toEqual(['Moon', 'amber', 'Zed']);
  names.sort('uses');
  expect(shownNicknames()).toEqual(['Zed', 'Moon', 'amber']);
  names.sort('az');
  await names.list.togglePin(findName('Zed'));
  expect(shownNicknames()).toEqual(['Zed', 'amber', 'Moon']);
  names.list.search(' M ');
  expect(shownNicknames()).toEqual(['amber', 'Moon']);
});

test("keeps the names if the server's reply is invalid, even after the page is reopened", async () => {
  respond = () => reply('<html>');
  await names.list.refresh();
  const next = new OwnNames();
  await next.list.open();
  expect([names, next].map(({ list }) => [list.isOutdated, list.items.length])).toEqual([
    [true, 3],
    [true, 3],
  ]);
});

test("falls back to the public list and cached details if the account isn't allowed to load its names", async () => {
  respond = (request) =>
    request.includes('/v1/public/names?cp=1&')
      ? reply({ ok: true, data: [{ id: 7, nickname: 'Luna' }] })
      : reply({ ok: false, error: 'FORBIDDEN' });
  await names.list.refresh();
  expect(names.list.items).toMatchObject([{ nickname: 'Luna', uses: 3 }]);
});

test('a name that the server confirms only after the user has entered a room is used for the next room', async () => {
  model.changeNextIdentity({ loginType: '1', ownNickname: 'Falcon', ownNameId: 0 });
  const used = names.selectForNextRoom(findName('Moon'));
  model.room.number = '7';
  await used;
  expect(model).toMatchObject({ loginType: '1', ownNickname: 'Falcon', ownNameId: 0 });
  model.resetRoom();
  expect(model).toMatchObject({ loginType: '3', ownNickname: 'Moon', ownNameId: 7 });
});

test('the next entry dialog shows the selected name, unless it has expired', async () => {
  await names.selectForNextRoom(findName('amber'));
  expect([requests, model.ownNickname]).toEqual([[], 'Amal']);
  const before = await RoomLogin.open('2001');
  before.typeRoomPassword('lily');
  await before.saveProfile();
  await names.selectForNextRoom(findName('Moon'));
  const login = await RoomLogin.open('2001');
  expect(login).toMatchObject({ name: 'Moon', serverNameId: 7, loginType: '3', avatar: 2 });
  expect(login.shownRoomPassword).toBe('lily');
  await names.rename(findName('Moon'), ' Luna ');
  expect(await RoomLogin.open('2001')).toMatchObject({ name: 'Luna', serverNameId: 7 });
});

test('changing the password of a name also changes it in saved logins that contain a password', async () => {
  await names.selectForNextRoom(findName('Moon'));
  const enteredWith = async (namePassword: string) => {
    const last = await loginProfiles.loadLastProfile();
    await loginProfiles.saveLastProfile({ ...last!, namePassword });
    await loginProfiles.saveProfile({ ...last!, namePassword });
    await names.changeSecret(findName('Moon'), 'un_code', '5555');
    await names.changeSecret(findName('Moon'), 'un_pass', '2222');
    const [saved] = await loginProfiles.loadProfiles();
    return [(await RoomLogin.open('2001')).namePassword, saved?.namePassword];
  };
  expect(await enteredWith('1111')).toEqual(['2222', '2222']);
  expect(await enteredWith('')).toEqual(['', '']);
});

test('a name that was deleted on another device disappears when the server rejects it', async () => {
  const stop = names.list.follow();
  respond = (request) =>
    request.endsWith('/token')
      ? reply({ ok: false, error: 'NAME_NOT_FOUND' }, 404)
      : reply({ ok: true, data: request === '/entitlements' ? {} : NAMES.slice(1) });
  await names.selectForNextRoom(findName('Moon'));
  await expect.poll(shownNicknames).toEqual(['amber', 'Zed']);
  stop();
});

test('after a timeout, a new name counts as added if the reloaded list contains it', async () => {
  respond = (request) =>
    request === '/names'
      ? reply({ ok: false, error: 'GATEWAY_TIMEOUT' }, 504)
      : reply({ ok: true, data: [...NAMES, { id: 11, nickname: 'Nova Two' }] });
  // The server reduces the two spaces to one.
  expect(await names.create('Nova  Two')).toBeUndefined();
  expect(await names.create('Rigel')).toBe(en.request_unanswered);
  expect(await names.create('Moon')).toBe(en.request_unanswered);
});

test('after a timeout, a name counts as deleted if the reloaded list no longer contains it', async () => {
  await names.selectForNextRoom(findName('Moon'));
  respond = (request) =>
    request.startsWith('/names/')
      ? reply({ ok: false, error: 'GATEWAY_TIMEOUT' }, 504)
      : reply({ ok: true, data: NAMES.slice(1) });
  await names.delete(['7', '9']);
  expect(await RoomLogin.open('2001')).toMatchObject({ serverNameId: 0 });
});

test.each([
  ['no request succeeds', () => reply('<html>', 502), false, en.request_unanswered],
  [
    'both were deleted before',
    (request: string) =>
      request.startsWith('/names/')
        ? reply({ ok: false, error: 'NOT_FOUND' }, 404)
        : reply({ ok: true, data: NAMES.slice(1, 2) }),
    false,
    'Names deleted: 2',
  ],
  [
    'a request about one of them is pending',
    () => reply({ ok: true, data: NAMES.slice(2) }),
    true,
    'Names deleted: 1',
  ],
  [
    'the server rejects both requests',
    () => reply({ ok: false, error: 'FORBIDDEN' }),
    false,
    'No name was deleted',
  ],
])(
  'after deleting two names, reports only confirmed results if %s',
  async (_case, reply, isBusy, message) => {
    respond = reply;
    let finishUse = () => {};
    const using = new Promise<void>((resolve) => {
      finishUse = resolve;
    });
    if (isBusy) void pendingTasks.run('name 7', () => using);
    vi.mocked(showNotice).mockClear();
    vi.mocked(showFailure).mockClear();
    await names.delete(['7', '9']);
    finishUse();
    const calls = [...vi.mocked(showNotice).mock.calls, ...vi.mocked(showFailure).mock.calls];
    expect(calls).toEqual([[expect.anything(), expect.stringContaining(message)]]);
  },
);

test('deleting a name keeps other names selected', async () => {
  names.list.toggle(findName('Moon'));
  names.list.toggle(findName('Zed'));
  await names.delete(['a/b']);
  expect(requests).toEqual(['DELETE /names/a%2Fb']);
  expect([...names.list.selected]).toEqual(['7', '9']);
});

test("changing a name without a numeric id doesn't affect a guest's saved login", async () => {
  const passwords = { roomPasswords: {}, accountPasswords: {}, namePassword: '' };
  const guest = { ...passwords, name: 'Guest', avatar: 1, serverNameId: 0 };
  await loginProfiles.saveProfile({ ...guest, loginType: '1' });
  await names.rename(findName('amber'), 'Amber');
  await names.delete(['a/b']);
  expect(await loginProfiles.loadProfiles()).toMatchObject([guest]);
});

test("the entry dialog doesn't offer a deleted name", async () => {
  await names.selectForNextRoom(findName('Moon'));
  await names.delete(['9']);
  expect(await RoomLogin.open('2001')).toMatchObject({ name: 'Moon', serverNameId: 7 });
  await names.delete(['7']);
  expect(await RoomLogin.open('2001')).toMatchObject({ name: '', serverNameId: 0, loginType: '1' });
});

test("a late reply doesn't bring back a deleted name", async () => {
  const pendingReplies: ((reply: HttpReply) => void)[] = [];
  const normalHandler = device.network.onHttp;
  device.network.onHttp = () => new Promise((resolve) => pendingReplies.push(resolve));
  const slow = names.list.refresh();
  await expect.poll(() => pendingReplies.length).toBe(1);
  device.network.onHttp = normalHandler;
  respond = () => reply({ ok: true, data: NAMES.slice(1) });
  await names.delete(['7']);
  pendingReplies[0]!(reply({ ok: true, data: NAMES }));
  await slow;
  expect(names.list.items.map(({ nickname }) => nickname)).toEqual(['amber', 'Zed']);
});

test('a change is shown immediately, even if the server sends the old data for a few seconds', async () => {
  const next = [{ ...NAMES[0], nickname: 'Luna' }, NAMES[2]];
  expect(await names.rename(findName('Moon'), 'Luna')).toBeUndefined();
  await names.delete(['a/b']);
  const reopened = new OwnNames();
  await reopened.list.open();
  expect([shownNicknames(), reopened.visibleNames.map(({ nickname }) => nickname)]).toEqual([
    ['Luna', 'Zed'],
    ['Luna', 'Zed'],
  ]);
  respond = () => reply({ ok: true, data: next });
  await device.clock.advance(5000);
  expect(shownNicknames()).toEqual(['Luna', 'Zed']);
});

test.each([
  [503, 'SERVICE_UNAVAILABLE'],
  [429, 'RATE_LIMIT'],
])('keeps the known names if the server replies with status %i', async (status, error) => {
  respond = (request) =>
    request.includes('/public/') ? reply([]) : reply({ ok: false, error }, status);
  await names.list.refresh();
  expect([names.list.isOutdated, shownNicknames().length]).toEqual([true, 3]);
});

async function signInAs(id: number, owned: readonly object[]) {
  respond = () => reply({ ok: true, data: owned, token: 'T' });
  user = { id, username: `User ${id}` };
  await account.signIn(`T${id}`);
  names = new OwnNames();
  await names.list.open();
  return [names.defaultId, shownNicknames(), (await RoomLogin.open('2001')).name];
}

const SUN = { id: 20, nickname: 'Sun' };

test('pinned and default names are restored when the user signs in again, but not for other users', async () => {
  await names.list.togglePin(findName('amber'));
  await names.selectForNextRoom(findName('Zed'));
  const expected = ['9', ['amber', 'Zed', 'Moon'], 'Zed'];
  await account.signOut();
  expect(await RoomLogin.open('2001')).toMatchObject({ name: '', serverNameId: 0, loginType: '1' });
  expect(device.storage.area('account').content.size).toBe(0);

  expect(await signInAs(2, [SUN])).toEqual(['20', ['Sun'], 'User 2']);
  await names.setDefault(findName('Sun'));
  await account.signOut();

  expect(await signInAs(1, NAMES)).toEqual(expected);
});

test('keeps the default name that was saved by an older version of the app', async () => {
  device.storage.area('kestro_profile_center').content.set('kestro_my_names_primary_v1', '9');
  expect((await signInAs(1, NAMES))[0]).toBe('9');
  await account.signOut();
  await signInAs(2, [SUN]);
  await names.setDefault(findName('Sun'));
  await account.signOut();
  expect((await signInAs(1, NAMES))[0]).toBe('9');
});
