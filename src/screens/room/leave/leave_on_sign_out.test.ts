import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { account } from '../../../account/account';
import { en } from '../../../i18n/en';
import { runVoiceWorkersInline } from '../../../media/testing';
import { model } from '../../../model/model';
import { fakePlatform } from '../../../platform/fake/fake_platform';
import { FakeUdpPeer, reply } from '../../../platform/fake/network';
import { NetworkFailure } from '../../../platform/network';
import { setPlatform } from '../../../platform/platform';
import { FakeRealtimeServer } from '../../../remote/fake_realtime_server';
import { roomConnection } from '../../../session/connection/room_connection';
import { navigation } from '../../../ui/navigation';
import { snackBars } from '../../../ui/snack_bars';
import './leave_on_sign_out';

vi.mock('../../../directory/directory_controller', () => ({
  DirectoryController: { current: { refreshAll: async () => {} } },
}));

const AMAL = { id: 12, username: 'Amal' };
const DRAFTS = { 0: { text: 'half a sentence', reply: null } };

/** Shared by all tests, because the account observes other tabs only from the first sign-in on. */
const device = fakePlatform();
let server: FakeRealtimeServer;
/** Whether the account service recognizes the user's session. */
let isSessionKnown: boolean;

beforeEach(async () => {
  setPlatform(device);
  runVoiceWorkersInline(async () => new FakeUdpPeer().socket);
  isSessionKnown = true;
  device.network.onHttp = ({ url, headers }) => {
    const isForeignName = url.endsWith('/token') && headers.Authorization === 'Bearer OMAR';
    if (isForeignName) return reply({ ok: false, error: 'FORBIDDEN' }, 403);
    if (!isSessionKnown) return reply({ ok: false, error: 'NOT_AUTHENTICATED' }, 401);
    return reply({ ok: true, token: 'T7', data: url.endsWith('/me') ? AMAL : {} });
  };
  server = new FakeRealtimeServer(device.network);
  server.answers.AUTH = ({ data }) =>
    data?.nameToken || model.namePassword || model.loginType === '1'
      ? ['AUTH_OK', { nameId: 7 }]
      : ['ERR', { code: 'NAME_PASSWORD_REQUIRED' }];
  server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: '7' }];
  server.answers.ROOM_LEAVE = () => ['OK'];
  snackBars.shown = [];
  model.resetRoom();
  await account.signIn('T1');
  await account.refresh();
});

afterEach(async () => {
  void roomConnection.leave('for good');
  await device.clock.advance(10_000);
});

/** Enters the room, by default through the account. */
async function enter(identity: Partial<typeof model> = {}): Promise<void> {
  const ownName = { ownNickname: 'Moon', ownNameId: 7, loginType: '3', namePassword: '' };
  Object.assign(model, ownName, identity);
  model.room.number = '7';
  void roomConnection.enter();
  await advance(100);
  navigation.replaceAll('/RoomChatScr');
}

async function advance(milliseconds: number): Promise<void> {
  for (let step = 0; step < 10; step++) await device.clock.advance(milliseconds / 10);
}

/** Messages appear after a real delay. */
const expectToSee = (route: string, message: string | undefined) =>
  expect
    .poll(() => [navigation.currentRoute, snackBars.shown.at(-1)?.message])
    .toEqual([route, message]);

const signOutElsewhere = () =>
  device.storage.encryptedArea('auth_box').changeElsewhere('signed_out', undefined);
const loseRecord = () =>
  device.storage.encryptedArea('auth_box').changeElsewhere('session', undefined);

test.each([
  ['signs out in this tab', {}, () => account.signOut(), en.logged_out],
  ['signs out in another tab', {}, signOutElsewhere, en.logged_out],
  ['has a session that ends by itself', {}, loseRecord, undefined],
  ['has entered as a guest', { loginType: '1', ownNameId: 0 }, signOutElsewhere, undefined],
  ['has typed the password of the name', { namePassword: '47' }, signOutElsewhere, undefined],
] as const)(
  'the room closes only if it needs the account: the user %s',
  async (_, identity, end, expected) => {
    await enter(identity);
    expect(model.room.joinState.kind).toBe('inside');
    void end();
    await advance(100);
    await expectToSee(expected ? '/HomeScr' : '/RoomChatScr', expected);
  },
);

test.each([
  ['entering', () => (server.answers.AUTH = () => null)],
  ['at the door', () => (server.answers.ROOM_JOIN = () => ['ROOM_GATE_WAIT', {}])],
  ['cut off', () => {}],
] as const)(
  'the room also closes if its user signs out while they are "%s"',
  async (kind, prepare) => {
    prepare();
    await enter();
    if (kind === 'cut off') {
      server.answers.AUTH = () => null;
      server.connection.fail();
      await advance(1000);
    }
    expect(model.room.joinState.kind).toBe(kind);
    signOutElsewhere();
    await advance(60_000);
    expect([model.room.number, model.room.joinState.kind]).toEqual(['', 'outside']);
    await expectToSee('/HomeScr', en.logged_out);
  },
);

test.each([
  ['without an outage', 0, []],
  ['with an outage of all servers', 60_000, ['onConnect', 'onHttp']],
  ['with an outage of the account service', 60_000, ['onHttp']],
] as const)(
  'the user returns to the room after restarting servers have rejected their valid session, %s',
  async (_, outage, unreachable) => {
    await enter();
    isSessionKnown = false;
    server.connection.fail();
    await advance(5000);
    const { onConnect, onHttp } = device.network;
    for (const request of unreachable) {
      device.network[request] = () => {
        throw new NetworkFailure('unreachable', 'The server is down');
      };
    }
    await advance(outage);
    Object.assign(device.network, { onConnect, onHttp });
    await advance(30_000);
    expect(model.room.joinState.kind).toBe('cut off');
    isSessionKnown = true;
    await advance(20_000);
    expect(model.room.joinState.kind).toBe('inside');
  },
);

test.each([
  ['before the connection is lost', true, 5000],
  ['without the app noticing', false, 70_000],
])(
  'if the session has ended %s, the room closes instead of reconnecting, and its content is kept',
  async (_, isNoticed, closingTime) => {
    await enter();
    model.room.drafts = DRAFTS;
    isSessionKnown = false;
    if (isNoticed) {
      await account.refresh();
      await advance(60_000);
      expect(account.user).toBeNull();
    }
    expect(model.room.joinState.kind).toBe('inside');
    server.connection.fail();
    await advance(closingTime);
    await expectToSee('/HomeScr', en.account_session_ended);

    isSessionKnown = true;
    await account.signIn('T2');
    await enter();
    expect(model.room.drafts).toEqual(DRAFTS);
  },
);

test('after a lost connection, the room closes if somebody else has signed in since the session ended', async () => {
  await enter();
  const omar = { id: '13', name: 'Omar', email: '', avatarIndex: 0, token: 'OMAR' };
  device.storage.encryptedArea('auth_box').changeElsewhere('session', omar);
  await advance(100);
  expect(model.room.joinState.kind).toBe('inside');
  server.connection.fail();
  await advance(5000);
  await expectToSee('/HomeScr', en.account_session_ended);
});
