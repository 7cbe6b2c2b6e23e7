/*
 * Runs the shared `account` object against a fake device and a fake server whose replies each test
 * can swap by path. Because `account`, `model` and `wallet` are shared by the tests, the setup
 * before each one empties them, and most tests then sign in as the same user. Requests pass
 * through the real session checks and storage, so the tests observe the outcome in the account,
 * the wallet, the stored session and the requests sent. Time moves only when a test advances the
 * fake clock, which is what triggers the repeated session checks after a 401.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { en } from '../i18n/en';
import { model } from '../model/model';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';
import { settle } from '../platform/fake/settle';
import { type HttpReply, NetworkFailure } from '../platform/network';
import { setPlatform } from '../platform/platform';
import { sessionStore } from '../remote/session_store';
import { wallet } from '../session/wallet';
import { snackBars } from '../ui/snack_bars';
import { account } from './account';
import { appLock } from './lock/app_lock';
import { fetchOwnRooms, readOwnRoom } from './owned/own_rooms';
import { OwnedList } from './owned/owned_list';

/**
 * The server sends a numeric id, but the account keeps it as text, so the tests expect '12'.
 */
const AMAL = { id: 12, username: 'Amal', email: 'amal@test', avatarIndex: 3, walletCoins: 50 };
const OWNED = { summary: { names: 1 }, names: [{ id: 7, label: 'Moon', type: 4 }] };

let device: FakePlatform;
/** Functions that create the server's reply, by path. */
let answers: Record<string, () => HttpReply | Promise<HttpReply>>;

beforeEach(async () => {
  device = fakePlatform();
  setPlatform(device);
  // Needs the new platform in place, because it deletes from that device's storage as well as from
  // memory.
  await account.clearLocalData();
  // Clearing the account resets the nickname only if it equals the user's name, so one chosen by
  // an earlier test would survive.
  model.ownNickname = '';
  answers = {
    '/me': () => reply({ ok: true, data: AMAL }),
    '/entitlements': () => reply({ ok: true, data: OWNED }),
    '/auth/logout': () => reply({ ok: true }),
  };
  device.network.onHttp = ({ url }) => answers[url.replace('https://api.test/v1/cp', '')]!();
});

/**
 * Signing in only starts loading what the user owns, without waiting for it. The explicit refresh
 * makes sure that the names have arrived before a test looks at them.
 */
async function signIn(token = 'T1') {
  await account.signIn(token);
  await account.refresh();
}

/**
 * An unknown balance reads as 0 here, so a 0 in an expected value can also mean that the server
 * sent no balance.
 */
const shown = () => [account.user?.name, wallet.balance ?? 0, account.entitlements?.names.length];

test('the user stays signed in after a restart, even offline', async () => {
  await signIn();
  expect(shown()).toEqual(['Amal', 50, 1]);
  expect(model.ownNickname).toBe('Amal');
  device.network.onHttp = () => {
    throw new NetworkFailure('unreachable', '');
  };
  // Simulates a restart: clearing removes the session from memory and storage, so the record is
  // saved first and put back for `open()` to find.
  const record = await sessionStore.read();
  await account.clearLocalData();
  await sessionStore.write(record!);
  await account.open();
  expect(await account.refresh()).toBe(false);
  expect(account.user).toMatchObject({ id: '12', name: 'Amal', avatarIndex: 3 });
});

test("the account's balance is available only for gifts sent under one of its own names", async () => {
  await signIn();
  const balances = () => [7, 8].map((nameId) => account.balanceForGiftsFrom(nameId));
  expect(balances()).toEqual([50, null]);
  // Once a payer is set, it alone decides: name 8 gets the 30, and name 7 gets null although the
  // account owns it.
  wallet.apply({ balanceAfter: 30 }, 8);
  expect(balances()).toEqual([null, 30]);
  await account.refresh();
  expect(balances()).toEqual([50, null]);
});

test("if loading the account's names and rooms fails, the app doesn't assume that there are none", async () => {
  answers['/entitlements'] = () => reply({ ok: false, error: 'BUSY' }, 500);
  await signIn();
  expect(account.entitlements).toBeNull();
  // Some servers send an empty list for an empty object. It counts as a valid reply with no names,
  // unlike the error above, which leaves the value null.
  answers['/entitlements'] = () => reply({ ok: true, data: [] });
  await account.refresh();
  expect(account.entitlements).toMatchObject({ names: [], counts: { names: 0 } });
});

test("signing in or out while in a room doesn't change the nickname until the user leaves the room", async () => {
  model.ownNickname = 'Falcon';
  // While a room number is set, identity changes are held back, and `resetRoom()` applies them.
  model.room.number = '7';
  await signIn();
  expect(model.ownNickname).toBe('Falcon');
  model.resetRoom();
  expect(model.ownNickname).toBe('Amal');

  model.room.number = '7';
  await account.signOut();
  expect(model.ownNickname).toBe('Amal');
  model.resetRoom();
  expect(model.ownNickname).toBe('');
});

test("decodes the user's name, and reads it from another field if the usual one is empty", async () => {
  answers['/me'] = () => reply({ ok: true, data: { id: 12, username: '', name: 'L&#039;ange' } });
  await signIn();
  expect([account.user?.name, model.ownNickname]).toEqual(["L'ange", "L'ange"]);
});

test.each([
  ['no id', { ok: true, data: { username: 'Omar' } }],
  ['an object for an id', { ok: true, data: { id: { is: 5 } } }],
  ['an error', { ok: false, error: 'X' }],
  ['an HTML page', '<html>'],
])("doesn't sign the user in if the server's reply contains %s", async (_what, me) => {
  answers['/me'] = () => reply(me);
  expect(await account.signIn('T2')).toBe(false);
  expect(account.user).toBeNull();
  // An unidentified user is refused before the record is saved, so no write may carry a value.
  expect(device.storage.encryptedArea('auth_box').writes.filter(({ value }) => value)).toEqual([]);
});

describe('while signed in', () => {
  beforeEach(() => signIn());

  test.each([
    ['an HTML page', () => reply('<html>')],
    ['a list', () => reply([OWNED])],
    ['an error reply', () => reply({ ok: false, error: 'BUSY' }, 500)],
    ['strings in place of objects', () => reply({ ok: true, data: 'none' })],
    ['no reply', () => Promise.reject(new NetworkFailure('reset', ''))],
  ])('keeps the known account data if a refresh results in %s', async (_what, answer) => {
    answers['/me'] = answer;
    answers['/entitlements'] = answer;
    expect(await account.refresh()).toBe(false);
    expect(shown()).toEqual(['Amal', 50, 1]);
  });

  test('ignores invalid account data, but accepts an empty list of names', async () => {
    // The unusable name and email become empty text, which makes the account fall back to the
    // known ones, and the negative balance leaves the 50 in place.
    const data = { id: 12, username: { a: 1 }, email: [], walletCoins: -5 };
    answers['/me'] = () => reply({ ok: true, data });
    answers['/entitlements'] = () => reply({ ok: true, data: { names: [] } });
    expect(await account.refresh()).toBe(true);
    expect(shown()).toEqual(['Amal', 50, 0]);
    expect(account.user?.email).toBe('amal@test');
  });

  test('ignores replies that arrive after signing out, or after signing in as another user', async () => {
    const late: ((reply: HttpReply) => void)[] = [];
    answers['/me'] = () => new Promise((resolve) => late.push(resolve));
    const refreshed = account.refresh();
    // Lets the refresh get as far as sending its request with T1. Otherwise `late` could still be
    // empty below.
    await settle();
    await account.signOut();
    answers['/me'] = () => reply({ ok: true, data: { id: 13, username: 'Omar' } });
    await signIn('T2');
    // The reply belongs to a request made with T1, but the current token is T2, so `getJson`
    // resolves with null and the 999 never reaches the wallet.
    late[0]!(reply({ ok: true, data: { ...AMAL, walletCoins: 999 } }));
    await refreshed;
    expect(shown()).toEqual(['Omar', 0, 1]);
    expect(await sessionStore.read()).toMatchObject({ id: '13', token: 'T2' });
  });

  test('deletes all data of a session that the server has ended, and tells the user that this includes the PIN', async () => {
    await appLock.setPin('123456');
    const refused = reply({ ok: false, error: 'NOT_AUTHENTICATED' }, 401);
    const accepts = answers['/me']!;
    answers['/me'] = () => refused;
    answers['/names'] = () => refused;
    // A server also rejects valid sessions for some seconds while it starts. Requests don't wait for the
    // session to be checked again.
    expect(await account.refresh()).toBe(false);
    // The rechecks wait 1, 2, 4 and 6 seconds, so they run at 1, 3, 7 and 13 seconds. At 8 seconds
    // three have failed and the last is pending, so the user is still signed in.
    await device.clock.advance(8000);
    const outcome = await account.send('postJson', '/names', {});
    expect(outcome).toMatchObject({ status: 'refused', reason: en.account_session_doubted });
    answers['/me'] = accepts;
    await device.clock.advance(60_000);
    expect([account.user?.name, appLock.isOpen]).toEqual(['Amal', true]);
    answers['/me'] = () => refused;
    await account.refresh();
    // Longer than the 13 seconds that all four rechecks take. The PIN's existence is read before
    // the data is deleted, so the message can mention it.
    await device.clock.advance(20_000);
    expect(account.user).toBeNull();
    expect(model.ownNickname).toBe('');
    expect(appLock.isOpen).toBe(false);
    expect(device.storage.encryptedArea('auth_box').content.size).toBe(0);
    await expect.poll(() => snackBars.shown.at(-1)?.message).toBe(en.account_session_ended_pin);
  });

  // After a 401, `/me` decides: 200 keeps the request's own error, and anything else replaces it
  // with doubt about the session. Only a 401 from `/me` starts the rechecks that end in signing
  // out, so status 500 leaves the user signed in.
  test.each([
    ['the session', 'TOKEN_EXPIRED', 401, en.account_session_doubted],
    ['the session', 'INVALID_TOKEN', 401, en.account_session_doubted],
    ['the session', undefined, 401, en.account_session_doubted],
    ['the session (unconfirmed)', 'UNAUTHORIZED', 500, en.account_session_doubted],
    ['the request itself', 'CURRENT_PASSWORD_WRONG', 200, en.account_password_wrong],
  ])(
    'a 401 means that the server rejects %s if the error is %s and /me then returns status %s',
    async (_what, error, status, message) => {
      answers['/names'] = () => reply(error ? { ok: false, error } : '', 401);
      answers['/me'] = () => reply({ ok: status === 200, data: AMAL }, status);
      const outcome = await account.send('postJson', '/names', {});
      expect(outcome).toMatchObject({ status: 'refused', reason: message });
      await device.clock.advance(20_000);
      expect(account.user === null).toBe(status === 401);
    },
  );

  test('a list that the server rejects with 401 is requested again only when the account is refreshed', async () => {
    let requestCount = 0;
    answers['/rooms'] = () => {
      requestCount += 1;
      // The first nine requests are rejected, so repeated attempts would show in the count. The
      // expected 2 are the initial load and the one caused by the refresh.
      return reply({ ok: requestCount > 9, data: [] }, requestCount > 9 ? 200 : 401);
    };
    const stop = new OwnedList({ kind: 'rooms', load: fetchOwnRooms, read: readOwnRoom }).follow();
    await expect.poll(() => requestCount).toBe(1);
    await device.clock.advance(60_000);
    await account.refresh();
    await device.clock.advance(60_000);
    expect(requestCount).toBe(2);
    stop();
  });

  test('a 401 from /me signs the user out only if /me has accepted the session before', async () => {
    // Without a second argument, the token counts as provisional, and a 401 from `/me` starts no
    // recheck. The accepted refresh below ends that state, so the next 401 does lead to signing
    // out.
    await account.signInAs({ ...AMAL, token: 'T3' });
    const refresh = async () => {
      await account.refresh();
      await device.clock.advance(20_000);
    };
    const accepts = answers['/me']!;
    answers['/me'] = () => reply({ ok: false }, 401);
    await refresh();
    expect(account.user?.name).toBe('Amal');
    answers['/me'] = accepts;
    await refresh();
    answers['/me'] = () => reply({ ok: false }, 401);
    await refresh();
    expect(account.user).toBeNull();
    await expect.poll(() => snackBars.shown.at(-1)?.message).toBe(en.account_session_ended);
  });

  test('switches to the new user when somebody else signs in in another tab', async () => {
    const omar = { id: '13', name: 'Omar', email: '', avatarIndex: 0, token: 'T2' };
    // Changes only the stored record. The refresh compares it with the token in memory before
    // requesting anything, so its requests already carry T2.
    await sessionStore.write(omar);
    answers['/me'] = () => reply({ ok: true, data: { id: 13, username: 'Omar' } });
    await account.refresh();
    expect(shown()).toEqual(['Omar', 0, 1]);
    expect(device.network.requests.at(-1)!.headers.Authorization).toBe('Bearer T2');
  });

  test("signing out doesn't wait for the server's reply", async () => {
    // This reply never comes, so the test would hang if `signOut()` waited for it. The token is
    // copied before the data is cleared, which is why the request still carries T1.
    answers['/auth/logout'] = () => new Promise(() => {});
    await account.signOut();
    expect(account.user).toBeNull();
    expect(device.network.requests.at(-1)!.headers.Authorization).toBe('Bearer T1');
  });

  test("signing out ends the session on the server even if the device can't delete it", async () => {
    // Memory is cleared before storage and the storage error is caught, so signing out continues
    // to the logout request.
    device.storage.encryptedArea('auth_box').failure = new Error('full');
    await account.signOut();
    expect(account.user).toBeNull();
    expect(device.network.requests.at(-1)!.url).toMatch(/\/auth\/logout$/);
  });
});
