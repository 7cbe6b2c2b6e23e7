/*
 * Tests the room login form from its initial values to the end of an attempt to enter, against a
 * fake platform, a fake realtime server and a mocked dialog. `setIdentity` fills the model,
 * `RoomLogin.open` builds the form from it and from the stored profiles, and `submit` starts an
 * attempt whose progress can be read from the object it returns. Time comes from the device's fake
 * clock, so a test has to advance it, often through `settle`, before replies arrive. The model and
 * the connection outlive a test, which is why they are reset before and left after each one.
 */
import {
  afterEach,
  beforeAll,
  beforeEach,
  describe,
  expect,
  onTestFinished,
  test,
  vi,
} from 'vitest';
import { account } from '../../account/account';
import { appLock } from '../../account/lock/app_lock';
import { type LoginProfile, loginProfiles } from '../../account/login_profiles';
import { parseDirectory } from '../../directory/parse_directory';
import { en } from '../../i18n/en';
import { tr } from '../../i18n/translations';
import { runVoiceWorkersInline } from '../../media/testing';
import { isElsewhere } from '../../model/join_state';
import { model } from '../../model/model';
import { sleep } from '../../platform/clock';
import { type FakePlatform, fakePlatform } from '../../platform/fake/fake_platform';
import { FakeUdpPeer, reply } from '../../platform/fake/network';
import { type HttpReply, type HttpRequest, NetworkFailure } from '../../platform/network';
import { setPlatform } from '../../platform/platform';
import { FakeRealtimeServer } from '../../remote/fake_realtime_server';
import { roomConnection } from '../../session/connection/room_connection';
import { roomTexts } from '../../session/testing';
import { stripIsolateMarks } from '../../text/bidi';
import type { JsonObject } from '../../text/lenient_json';
import type { EntryOutcome, RoomEntry } from './room_entry';
import { RoomLogin } from './room_login';

/**
 * Vitest moves `vi.mock` above the imports, so the object its factory uses has to be created
 * through `vi.hoisted`. Tests set `answer` to what the dialog resolves with; undefined means that
 * the user has dismissed it.
 */
const dialogMock = vi.hoisted(() => ({
  openedTitles: [] as string[],
  answered: true,
  answer: undefined as unknown,
}));
vi.mock('../../ui/dialogs', () => ({
  showDialog: async ({ label }: { label: string }) => {
    dialogMock.openedTitles.push(label);
    // With `answered` set to false, this promise stays pending, like a dialog that the user leaves
    // open.
    if (!dialogMock.answered) await new Promise(() => {});
    return dialogMock.answer;
  },
}));

let device: FakePlatform;
let server: FakeRealtimeServer;

// Loaded before the tests, because the fake clock doesn't wait for `RoomLogin` to import it.
beforeAll(() => import('./room_entry'));

beforeEach(() => {
  device = fakePlatform();
  device.network.onHttp = () => reply({ data: {} });
  setPlatform(device);
  runVoiceWorkersInline(async () => new FakeUdpPeer().socket);
  server = new FakeRealtimeServer(device.network);
  // By default, the server lets the user into room 7 at once. Tests replace single answers to
  // refuse them, keep them waiting or stay silent.
  server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: '7' }];
  server.answers.ROOM_LEAVE = () => ['OK'];
  // The mock object is shared by all tests in this file. It gets a new array as well, since titles
  // left from the previous test would break the comparisons of `openedTitles`.
  Object.assign(dialogMock, { openedTitles: [], answered: true, answer: undefined });
  model.resetRoom();
  setIdentity({});
});

afterEach(async () => {
  // The promise is awaited only after the clock has advanced: timers on the fake clock don't fire
  // by themselves, so awaiting it first could block forever.
  const leaving = roomConnection.leave('for good');
  await device.clock.advance(10_000);
  await leaving;
});

/** Sets the identity in the model. */
function setIdentity(identity: Partial<typeof model>): void {
  // Fields that aren't given return to those of a nameless guest. Otherwise a name, id or password
  // from the previous test would still be in the model, and would end up in the next form.
  Object.assign(model, {
    loginType: '1',
    ownNickname: '',
    ownNameId: 0,
    chosenAvatarIcon: 0,
    namePassword: '',
    ...identity,
  });
}

/**
 * The base for the profiles in these tests, which copy it and override single fields. Its password
 * belongs to room 7, the room that `openGuestLogin` opens.
 */
const NOURA: LoginProfile = {
  name: 'Noura',
  avatar: 4,
  roomPasswords: { 7: 'jasmine' },
  accountPasswords: {},
  namePassword: '',
  loginType: '3',
  serverNameId: 0,
};
/**
 * The state of the model after the user has chosen a name of their account. The id 123 and the
 * avatar 9 differ from 0 and 4 in `NOURA`, so the tests can tell from which source the form has
 * taken its values.
 */
const SELECTED_NAME = {
  loginType: '3',
  ownNickname: 'Noura',
  ownNameId: 123,
  chosenAvatarIcon: 9,
} as const;

/** Waits until the messages between client and server have arrived. */
async function settle(): Promise<void> {
  // Several short steps rather than one of 50 ms, so that an answer arriving in one step can
  // trigger the next message and its answer in the following ones. The total stays far below the
  // timeouts and delays that tests measure in seconds.
  for (let step = 0; step < 5; step++) await device.clock.advance(10);
}

const joinStateKind = () => model.room.joinState.kind;

async function openGuestLogin(name = 'Falcon'): Promise<RoomLogin> {
  const login = await RoomLogin.open('7');
  login.typeName(name);
  return login;
}

/**
 * Submits the login. In the result, `entry` is set once the attempt has started, and `outcome` once
 * it has ended.
 */
function submit(login: RoomLogin): { entry?: RoomEntry; outcome?: EntryOutcome | null } {
  // Returned immediately and filled in later, so a test can look at an attempt that is still
  // running. `outcome` then has three stages: undefined while nothing is decided, null if the
  // submission ended without an attempt's result, and otherwise that result.
  const attempt: ReturnType<typeof submit> = {};
  void login
    .submit((entry) => {
      attempt.entry = entry;
    })
    .then((outcome) => {
      attempt.outcome = outcome;
    });
  return attempt;
}

// `before` goes into the model and `last` into the store. The rows show the order of precedence:
// the id of a protected name in the model beats a last profile with another name, then comes the
// last profile if it has a name, and finally the current name. The id 123 becomes 0 next to the
// typed password "pearl", and so does 1,900,000,000, which counts as a guest's id.
test.each<{
  name: string;
  before: Partial<typeof model>;
  last: LoginProfile | null;
  expected: Partial<RoomLogin>;
}>([
  {
    name: 'the current name, if there is no last profile',
    before: { ownNickname: 'Falcon', loginType: '2' },
    last: null,
    expected: { name: 'Falcon', loginType: '2', serverNameId: 0 },
  },
  {
    name: 'the last profile',
    before: { ownNickname: 'Falcon' },
    last: { ...NOURA, namePassword: 'pearl' },
    expected: { ...NOURA, namePassword: 'pearl', serverNameId: 0 },
  },
  {
    name: 'the current name, if the last profile has none',
    before: { ownNickname: 'Falcon' },
    last: { ...NOURA, name: '' },
    expected: { name: 'Falcon', loginType: '1' },
  },
  {
    name: 'a selected protected name, if the last profile has another name',
    before: SELECTED_NAME,
    last: { ...NOURA, name: 'Falcon', loginType: '1' },
    expected: { name: 'Noura', loginType: '3', serverNameId: 123, avatar: 9 },
  },
  {
    name: 'a selected protected name with the room password of its last profile',
    before: SELECTED_NAME,
    last: { ...NOURA, serverNameId: 123 },
    expected: { ...NOURA, serverNameId: 123 },
  },
  {
    name: 'the protected name of the last profile after a restart of the app',
    before: { ownNickname: 'Amal' },
    last: { ...NOURA, serverNameId: 123 },
    expected: { ...NOURA, serverNameId: 123 },
  },
  {
    name: 'a typed password instead of the id that the server assigned for it',
    before: { ...SELECTED_NAME, namePassword: 'pearl' },
    last: { ...NOURA, namePassword: 'pearl' },
    expected: { name: 'Noura', namePassword: 'pearl', serverNameId: 0 },
  },
  {
    name: 'a name without an id, if the id was that of a guest',
    before: { ...SELECTED_NAME, ownNameId: 1_900_000_000 },
    last: null,
    expected: { name: 'Noura', serverNameId: 0 },
  },
])('the login dialog starts with $name', async ({ before, last, expected }) => {
  setIdentity(before);
  // With null, the store stays empty, because each test gets a new fake platform.
  if (last) await loginProfiles.saveLastProfile(last);
  expect(await RoomLogin.open('7')).toMatchObject(expected);
});

test.each([
  ['Noura', { loginType: '3', serverNameId: 123, firstMissing: null }],
  ['Falcon', { loginType: '1', serverNameId: 0, firstMissing: null }],
])(
  'if the account owns the name Noura, the login of a user called %s starts with %j',
  async (ownNickname, expected) => {
    setIdentity({ ownNickname });
    await device.storage.encryptedArea('auth_box').write('session', { token: 'T' });
    // The server's spelling differs from the user's "Noura" in its first letter, so the names must
    // be matched regardless of case.
    device.network.onHttp = () => reply({ ok: true, data: [{ id: 123, nickname: 'noura' }] });
    const login = await RoomLogin.open('7');
    // The form opens without waiting for the names of the account. Only after they have arrived
    // can it know that the id 123 belongs to the typed name.
    await settle();
    expect(login).toMatchObject(expected);
    // Typing a password and deleting it again changes nothing.
    login.typeNamePassword('4');
    // While a password is typed, the id doesn't apply. Once the field is empty again, the form
    // must find the id of the owned name a second time.
    login.typeNamePassword('');
    await settle();
    expect(login).toMatchObject(expected);
    // Type 3 came with the owned name rather than from the user's choice, so it must go when the
    // name does.
    login.typeName('Kestrel');
    expect(login).toMatchObject({ loginType: '1', firstMissing: null });
  },
);

test.each<[string, (login: RoomLogin) => void, number]>([
  ['changing the name', (login) => login.typeName('Nour'), 0],
  ['typing a name password', (login) => login.typeNamePassword('p'), 0],
  ['choosing to be a guest', (login) => login.chooseType('1'), 0],
  [
    'filling in a profile with another name',
    (login) => login.applyProfile({ ...NOURA, name: 'Dalia' }),
    0,
  ],
  [
    'filling in a profile with a name password',
    (login) => login.applyProfile({ ...NOURA, namePassword: 'p' }),
    0,
  ],
  [
    'filling in a profile with the same name',
    (login) => login.applyProfile({ ...NOURA, serverNameId: 123 }),
    123,
  ],
  ['typing a room password', (login) => login.typeRoomPassword('p'), 123],
])(
  'after %s, the id of the selected protected name is used only if it still applies',
  async (_, change, id) => {
    setIdentity(SELECTED_NAME);
    const login = await RoomLogin.open('7');
    change(login);
    // The id is checked in the form and then in the model, because the entry works with the
    // model's copy. An outdated 123 there would claim the account's name for a user who has typed
    // a different one.
    expect(login.serverNameId).toBe(id);
    login.applyToModel();
    expect(model.ownNameId).toBe(id);
  },
);

// Spaces at the ends don't count towards the length: " A " has three characters but only one that
// matters, and "ab " only two. A room password is required for type 2, and a name password for
// type 3.
test.each<[Partial<RoomLogin>, Partial<RoomLogin['errors']>]>([
  [{ name: '  ' }, { name: 'Required' }],
  [{ name: ' A ' }, { name: 'Too short' }],
  [{ loginType: '2' }, { roomPassword: 'Required', namePassword: null }],
  [{ loginType: '2', roomPasswords: { 7: 'ab ' } }, { roomPassword: 'Too short' }],
  [{ loginType: '3' }, { roomPassword: null, namePassword: 'Required' }],
])('shows what is wrong with the fields %j, and sends nothing', async (fields, errors) => {
  // Assigns the fields directly instead of through the typing methods, so that the values reach
  // the validation exactly as they stand in the table.
  const login = Object.assign(await openGuestLogin(), fields);
  // The fields are already invalid here, but errors may only appear once the user has tried to
  // submit.
  expect(Object.values(login.errors)).toEqual([null, null, null]);
  expect(await login.submit(() => {})).toBeNull();
  expect(login.errors).toMatchObject(errors);
  expect(device.phone.haptics).toEqual(['light']);
  expect(server.requests).toEqual([]);
});

test('finds the first field that the user still has to fill in', async () => {
  const login = await openGuestLogin('');
  login.chooseType('3');
  // Both the name and its password are missing now, and the name comes first. Once it is typed,
  // the login type decides which password is asked for: that of the name for type 3, that of the
  // room for type 2.
  expect(login.firstMissing).toBe('name');
  login.typeName('Noura');
  expect(login.firstMissing).toBe('namePassword');
  login.chooseType('2');
  expect(login.firstMissing).toBe('roomPassword');
});

test('guests can enter with just a name, and a second tap does not enter twice', async () => {
  const login = await openGuestLogin(' Falcon ');
  const attempt = submit(login);
  // Submitted in the same tick, before the first attempt has had a chance to send anything. It
  // must resolve with null and leave the first attempt alone, so the server sees a single
  // `ROOM_JOIN`.
  const again = submit(login);
  await settle();
  expect(attempt.outcome).toEqual({ kind: 'inside' });
  expect(again.outcome).toBeNull();
  expect(server.dataOf('ROOM_JOIN')).toHaveLength(1);
  expect(model.room.number).toBe('7');
  // The spaces around the typed name are gone both in the model and in the saved profile.
  expect(model.ownNickname).toBe('Falcon');
  expect((await loginProfiles.loadLastProfile())?.name).toBe('Falcon');
});

test('closing the dialog before the entry starts sends nothing and opens no other dialog', async () => {
  const login = await openGuestLogin();
  const attempt = submit(login);
  // Called synchronously after the submission, so whatever `submit` does after its first `await`
  // finds the form already closed.
  login.close();
  await settle();
  expect(attempt.outcome).toBeNull();
  expect([dialogMock.openedTitles, server.requests]).toEqual([[], []]);
});

test('a user who was signed out in another tab keeps the login type, and can enter as a guest with a name of the account', async () => {
  setIdentity(SELECTED_NAME);
  const session = device.storage.encryptedArea('auth_box');
  await session.write('session', { token: 'T' });
  device.network.onHttp = () => reply({ ok: true, data: [{ id: 123, nickname: 'Noura' }] });
  const login = await RoomLogin.open('7');
  await settle();
  // Removes the session only from the storage, as another tab would. The form still holds the id
  // 123 at this point, and finds out when it is submitted.
  await session.remove('session');
  expect(await login.submit(() => {})).toEqual({ kind: 'session ended' });
  // Without the session, the id proves nothing, so the same name now needs its password. The type
  // stays at 3, which keeps the password field in view.
  expect(login).toMatchObject({ loginType: '3', serverNameId: 0, firstMissing: 'namePassword' });
  login.chooseType('1');
  const again = submit(login);
  await settle();
  expect(again.outcome).toEqual({ kind: 'inside' });
  expect(server.dataOf('AUTH')).toMatchObject([{ nickname: 'Noura', guest: true }]);
});

describe("entering with a name of the account whose session the server doesn't confirm", () => {
  const REJECTION = reply({ ok: false, error: 'NOT_AUTHENTICATED' }, 401);
  const REPLIES: Readonly<Record<string, HttpReply>> = {
    me: reply({ ok: true, data: { id: 12, name: 'Amal' } }),
    names: reply({ ok: true, data: [{ id: 123, nickname: 'Noura' }] }),
    token: reply({ ok: true, token: 'T123' }),
  };
  // Chooses the reply by the last segment of the path without the query: a request for
  // `/names?limit=200` ends in `names` and gets that entry. Paths without an entry are accepted
  // with empty data.
  const accept = ({ url }: HttpRequest) =>
    REPLIES[new URL(url).pathname.split('/').at(-1)!] ?? reply({ ok: true, data: {} });
  const reject = () => REJECTION;
  // Belongs to the row with the alternating server, and has to outlive the single requests.
  let isAccepting = false;

  async function openOwnNameLogin(): Promise<RoomLogin> {
    device.network.onHttp = accept;
    // Each test in this group starts from a fresh sign-in, since `account` keeps its state between
    // tests. The model gets the protected name only afterwards, and the form, which reads it, is
    // opened last.
    await account.clearLocalData();
    await account.signIn('T');
    await account.refresh();
    setIdentity(SELECTED_NAME);
    server.answers.ROOM_JOIN = () => {
      // The fake server accepts two proofs for the name: a token in the latest `AUTH` message, or
      // the password 471108, which it reads directly from the model. With neither, it refuses the
      // entry, and the client has to find out whether its session has ended.
      const isProven = server.dataOf('AUTH').at(-1)?.nameToken || model.namePassword === '471108';
      return isProven
        ? ['ROOM_STATE', { roomNo: '7' }]
        : ['ERR', { code: 'NAME_PASSWORD_REQUIRED' }];
    };
    return RoomLogin.open('7');
  }

  // An answer receives the time since the start of the attempt, so that a server can change its
  // behavior. The one that is only starting rejects requests for the first 6000 ms and accepts
  // them from then on, which a patient client must survive without signing the user out.
  test.each<
    [
      server: string,
      user: string,
      answer: (request: HttpRequest, elapsedMs: number) => HttpReply | Promise<HttpReply>,
      outcome: Partial<EntryOutcome>,
    ]
  >([
    ['keeps rejecting it', 'is told that the session has ended', reject, { kind: 'session ended' }],
    [
      'keeps rejecting it slowly',
      'is told that the session has ended',
      () => sleep(device.clock, 6000).then(reject),
      { kind: 'session ended' },
    ],
    [
      "keeps rejecting it while the device can't save changes",
      'is told that the session has ended',
      () => {
        // The storage starts to fail with the first rejection, so the end of the session can't be
        // saved. The user must be signed out in memory all the same.
        device.storage.encryptedArea('auth_box').failure = new Error('full');
        return REJECTION;
      },
      { kind: 'session ended' },
    ],
    [
      'is only starting',
      'enters',
      (request, elapsedMs) => (elapsedMs < 6000 ? REJECTION : accept(request)),
      { kind: 'inside' },
    ],
    [
      'sends no reply',
      'stays signed in',
      () => Promise.reject(new NetworkFailure('reset', '')),
      { kind: 'refused', reason: en.room_proof_awaited },
    ],
    [
      'rejects it only for this name',
      'stays signed in',
      (request) => (request.url.endsWith('/token') ? REJECTION : accept(request)),
      { kind: 'refused', reason: en.account_session_doubted },
    ],
    [
      'alternately accepts and rejects it',
      'stays signed in',
      (request) => {
        // Requests other than `/me` are rejected throughout, while `/me` is accepted the first
        // time, rejected the second time, and so on. Such contradictory replies are no proof that
        // the session has ended, so the user stays signed in.
        if (!request.url.endsWith('/me')) return REJECTION;
        isAccepting = !isAccepting;
        return isAccepting ? accept(request) : REJECTION;
      },
      { kind: 'refused', reason: en.account_session_doubted },
    ],
  ])('if the server %s, the user %s', async (_server, _user, answer, outcome) => {
    const login = await openOwnNameLogin();
    const start = device.clock.now();
    // Replaced only now, because signing in and opening the form above need a server that accepts
    // the session.
    device.network.onHttp = (request) => answer(request, device.clock.now() - start);
    const attempt = submit(login);
    // A minute leaves room for the slow rejections, but is shorter than the entry timeout of 70
    // seconds, so the outcome can't be a timeout.
    await device.clock.advance(60_000);
    await settle();
    expect(attempt.outcome).toMatchObject(outcome);
    // Only the end of the session may sign the user out and remove the id from the form. After the
    // other failures the form keeps 123, so the user can simply submit it again.
    const hasEnded = outcome.kind === 'session ended';
    expect(account.user === null).toBe(hasEnded);
    expect(login).toMatchObject({
      loginType: '3',
      name: 'Noura',
      serverNameId: hasEnded ? 0 : 123,
    });
  });

  test('after the session has ended, the user can type the password of the name, or sign in again', async () => {
    const login = await openOwnNameLogin();
    // Typed before the session ends, to show below that losing the session clears nothing but the
    // proof for the name.
    login.typeRoomPassword('jasmine');
    device.network.onHttp = reject;
    submit(login);
    await device.clock.advance(20_000);
    expect([login.firstMissing, login.shownRoomPassword]).toEqual(['namePassword', 'jasmine']);
    // This password takes the place of the token, so the fake server admits the user although the
    // session is gone.
    login.typeNamePassword('471108');
    const withPassword = submit(login);
    await settle();
    expect(withPassword.outcome).toEqual({ kind: 'inside' });

    await roomConnection.leave('for good');
    // The typed password would take precedence over the id, so it is removed first. `applySignIn`
    // can then fill in the id 123 from the names of the account.
    login.typeNamePassword('');
    device.network.onHttp = accept;
    await account.signIn('T2');
    await login.applySignIn();
    expect(login).toMatchObject({ serverNameId: 123, firstMissing: null });
  });

  test('a user who continues as a guest instead of entering the PIN gets the guest login', async () => {
    const login = await openOwnNameLogin();
    await appLock.setPin('111111');
    appLock.isOpen = false;
    // Stands for a user who taps the guest option in the unlock dialog. Nothing is sent in that
    // case: they are signed out, and the form is ready to be submitted as a guest.
    dialogMock.answer = 'guest';
    expect(await login.submit(() => {})).toBeNull();
    expect([account.user, login.loginType, login.firstMissing]).toEqual([null, '1', null]);
  });

  test('a user who cancels while the session is being checked can use the form immediately', async () => {
    const login = await openOwnNameLogin();
    device.network.onHttp = reject;
    const cancelled = submit(login);
    // After two seconds, the check of the session is still running. Its late result must not
    // affect the form, which is free again at once, or the second attempt, which runs its own
    // check to the end.
    await device.clock.advance(2000);
    cancelled.entry?.cancel();
    await settle();
    expect([cancelled.outcome?.kind, login.isBusy]).toEqual(['cancelled', false]);
    const again = submit(login);
    await device.clock.advance(20_000);
    expect(again.outcome).toEqual({ kind: 'session ended' });
  });
});

test('hides the password of a name that the account owns until the PIN is entered, and deletes it on sign-out', async () => {
  // Saved before the account was signed in, like the profiles of other people who use the phone.
  const guest = { ...NOURA, name: 'Falcon', namePassword: 'feather' };
  // The password of room 7 lies in `accountPasswords`, which ties it to the account, unlike those
  // in `roomPasswords`.
  const noura = {
    ...NOURA,
    roomPasswords: {},
    accountPasswords: { 7: 'rose' },
    namePassword: 'pearl',
  };
  await loginProfiles.saveProfile(guest);
  await loginProfiles.saveProfile(noura);
  await loginProfiles.saveLastProfile(noura);
  // This list arrives as part of the account's data and calls the name `label`, whereas the
  // replies of `/names` in other tests use `nickname`.
  const names = [{ id: 123, label: 'Noura' }];
  device.network.onHttp = ({ url }) =>
    reply({ ok: true, data: url.endsWith('/me') ? { id: 12, name: 'Amal' } : { names } });
  await account.signIn('T');
  await account.refresh();
  await appLock.setPin('111111');
  appLock.isOpen = false;

  const login = await RoomLogin.open('7');
  // The passwords are known but not shown, so the form looks empty although nothing is missing.
  // Reporting them as missing would make the user type what is already saved.
  expect([login.shownNamePassword, login.shownRoomPassword, login.firstMissing]).toEqual([
    '',
    '',
    null,
  ]);
  // The mocked dialog resolves with undefined, as if the user had dismissed it. The submission
  // ends there, before anything is sent to the server.
  expect(await login.submit(() => {})).toBeNull();
  expect([dialogMock.openedTitles, server.requests]).toEqual([['Unlock Kestro'], []]);
  login.typeName('Nour');
  // The hidden password belongs to the old name only. If it stayed, it would be used for, or shown
  // with, a name that the user has just made up.
  expect(login.namePassword).toBe('');
  // The account doesn't own this name, so its password is shown even while the account is locked.
  login.applyProfile(guest);
  expect(login.shownNamePassword).toBe('feather');

  // Stores the account's name as the last profile again, so that the sign-out has something to
  // delete there as well as in the list of profiles.
  await loginProfiles.saveLastProfile(noura);
  login.close();
  await account.signOut();
  expect(await loginProfiles.loadProfiles()).toEqual([guest]);
  expect((await RoomLogin.open('7')).namePassword).toBe('');
});

test('after signing out, a moderator must retype only those room passwords that were saved while signed in', async () => {
  const auth = device.storage.encryptedArea('auth_box');
  const enter = async (roomNumber: string, password?: string) => {
    // The rank is what makes the password worth saving: `checkEnteredPassword` keeps it for an
    // open room only if the rank isn't 0.
    const state = { roomNo: roomNumber, selfAuthority: { rank: 2 } };
    server.answers.ROOM_JOIN = () => ['ROOM_STATE', state];
    const login = await RoomLogin.open(roomNumber);
    login.typeName('Falcon');
    login.chooseType('2');
    // Without a password, the form uses the one it has saved for the room.
    if (password) login.typeRoomPassword(password);
    submit(login);
    await settle();
  };
  await enter('7', 'jasmine');
  // Passwords first saved from here on belong to the account 12. That applies to "lily" in room 8,
  // but not to "jasmine" in room 7, even though it is used again while signed in.
  await auth.write('session', { id: '12', token: 'T' });
  await enter('8', 'lily');
  // Using a password that was saved before the sign-in doesn't tie it to the account.
  await enter('7');
  await auth.remove('session');
  await loginProfiles.dropAccountPasswords('12');

  const known = await RoomLogin.open('7');
  // Room 7 keeps its type and password. Room 8 keeps only the type, so its password is reported as
  // missing, and room 9, which was never entered, starts with a guest login.
  expect([known.loginType, known.shownRoomPassword]).toEqual(['2', 'jasmine']);
  const gone = await RoomLogin.open('8');
  expect([gone.loginType, gone.firstMissing]).toEqual(['2', 'roomPassword']);
  const never = await RoomLogin.open('9');
  expect([never.loginType, never.firstMissing]).toEqual(['1', null]);
});

test('after signing in again, tells the user once that signing out has deleted a saved room password', async () => {
  device.network.onHttp = () => reply({ ok: true, data: [{ id: 123, nickname: 'Noura' }] });
  const signIn = () =>
    device.storage.encryptedArea('auth_box').write('session', { id: '12', token: 'T' });
  await signIn();
  await loginProfiles.saveLastProfile({
    ...NOURA,
    serverNameId: 123,
    roomPasswords: {},
    accountPasswords: { 7: 'jasmine', 8: '', 10: 'lily' },
  });
  await device.storage.encryptedArea('auth_box').remove('session');
  // Deletes the passwords of the account that saved them. The form must still know afterwards that
  // there was one for room 7, in order to ask for it.
  await loginProfiles.dropAccountPasswords('12');
  await signIn();
  const missing = async (roomNumber: string) => (await RoomLogin.open(roomNumber)).firstMissing;
  expect([await missing('7'), await missing('8'), await missing('9')]).toEqual([
    'roomPassword',
    null,
    null,
  ]);

  const asGuest = await RoomLogin.open('7');
  asGuest.chooseType('1');
  const attempt = submit(asGuest);
  await settle();
  expect(attempt.outcome).toEqual({ kind: 'inside' });
  // Entering as a guest without the password has settled the matter, so room 7 no longer asks for
  // it.
  expect(await missing('7')).toBeNull();

  await roomConnection.leave('for good');
  server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: '10' }];
  const login = await RoomLogin.open('10');
  // The first submission stops with a message that the password is gone. The second one goes
  // through without a password, as shown by the last `ROOM_JOIN`, which holds only the room
  // number. From then on, room 10 doesn't mention it again.
  expect(await login.submit(() => {})).toBeNull();
  expect(login.errors.roomPassword).toBe(en.room_password_gone);
  const again = submit(login);
  await settle();
  expect(again.outcome).toEqual({ kind: 'inside' });
  expect(server.dataOf('ROOM_JOIN').at(-1)).toEqual({ roomNo: '10' });
  expect(await missing('10')).toBeNull();
});

test("a user who signs in on the phone isn't asked for the room password of the previous user", async () => {
  const signIn = (id: string) =>
    device.storage.encryptedArea('auth_box').write('session', { id, token: 'T' });
  await signIn('12');
  const last = { roomPasswords: {}, accountPasswords: { 7: 'jasmine' } };
  await loginProfiles.saveLastProfile({ ...NOURA, ...last, name: 'Falcon', loginType: '2' });
  await loginProfiles.dropAccountPasswords('12');
  // Another account signs in after the passwords of account 12 were deleted. The trace of the lost
  // password is in the profile of Falcon, and must not be taken over into the form for Noura.
  await signIn('13');
  setIdentity(SELECTED_NAME);
  const login = await RoomLogin.open('7');
  expect([login.name, login.firstMissing]).toEqual(['Noura', null]);
  // Saving the new user's profile must not carry the trace over either, so the form is opened once
  // more.
  await login.saveProfile();
  expect((await RoomLogin.open('7')).firstMissing).toBeNull();
  login.chooseType('2');
  // Type 2 needs a room password from everybody, whatever was saved before.
  expect(login.firstMissing).toBe('roomPassword');
});

test('the login type and the room password are remembered separately for each room', async () => {
  await loginProfiles.saveLastProfile({ ...NOURA, loginType: '2' });
  await device.storage.encryptedArea('login_store').write('last_profile', { passRoom: 'jasmine' });
  const enter = async (roomNumber: string, type?: '1' | '2', password?: string) => {
    server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: roomNumber }];
    const login = await RoomLogin.open(roomNumber);
    // Read before `chooseType`, so the result shows what was remembered from earlier entries.
    // Entering room 8 with type 2 and "lily" therefore gives 1 and "lily", and only the next entry
    // gives 2.
    const initialType = login.loginType;
    if (type) login.chooseType(type);
    if (password) login.typeRoomPassword(password);
    submit(login);
    await settle();
    return [initialType, server.dataOf('ROOM_JOIN').at(-1)?.roomPassword];
  };
  expect(await enter('7')).toEqual(['2', 'jasmine']);
  expect(await enter('8')).toEqual(['1', undefined]);
  expect(await enter('7')).toEqual(['2', 'jasmine']);
  // Choosing to be a guest in this room doesn't affect the other one.
  expect(await enter('8', '1')).toEqual(['1', undefined]);
  expect(await enter('7')).toEqual(['2', 'jasmine']);
  expect(await enter('8', '2', 'lily')).toEqual(['1', 'lily']);
  expect(await enter('8')).toEqual(['2', 'lily']);
  const closed = { rooms: '[{"number":9,"prc":1}]', networks: '' };
  // The directory now lists room 9 as closed. The form then starts with type 2 and asks for the
  // password, although the user has never entered this room. They can still choose to be a guest.
  model.directory.update([], parseDirectory(closed).rooms);
  expect((await RoomLogin.open('9')).firstMissing).toBe('roomPassword');
  expect(await enter('9', '1')).toEqual(['2', undefined]);
  // A user who chooses to be a guest despite their password remains a guest until they choose
  // another type.
  expect(await enter('7', '1')).toEqual(['2', undefined]);
  expect(await enter('7')).toEqual(['1', undefined]);
});

test('saves a working room password only in the login profile with which the user entered', async () => {
  const huda = { ...NOURA, name: 'Huda', roomPasswords: {} };
  await loginProfiles.saveProfile(huda);
  await loginProfiles.saveProfile(NOURA);
  await loginProfiles.saveLastProfile(NOURA);
  const enter = async (password: string, rank: number) => {
    // The rank in the answer decides whether the typed password has worked, since the room itself
    // admits the user in both cases.
    server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: '8', selfAuthority: { rank } }];
    const login = Object.assign(await RoomLogin.open('8'), { loginType: '2' });
    login.typeRoomPassword(password);
    submit(login);
    await settle();
    model.resetRoom();
  };
  await enter('lily', 2);
  // A mistyped password that gives rank 0. It must not replace "lily", which was saved by the
  // entry before.
  await enter('lilly', 0);
  const login = await RoomLogin.open('8');
  const passwords = (await loginProfiles.loadProfiles()).map((profile) => {
    // Fills the same form with one profile after the other, which reveals the password that each
    // of them holds for room 8.
    login.applyProfile(profile);
    return [profile.name, login.shownRoomPassword];
  });
  expect(passwords).toEqual([
    ['Noura', 'lily'],
    ['Huda', ''],
  ]);
});

test('uses and shows a room password saved while signed in only after the account is unlocked; guests enter without it', async () => {
  // The password of room 8 was saved while signed out, so it can be shown at any time. That of
  // room 7 was saved with the account, and depends on the lock.
  const savedPasswords = { roomPasswords: { 8: 'lily' }, accountPasswords: { 7: 'jasmine' } };
  await loginProfiles.saveLastProfile({ ...NOURA, ...savedPasswords, loginType: '2' });
  await device.storage.encryptedArea('auth_box').write('session', { id: '12', token: 'T' });
  await appLock.setPin('111111');
  appLock.isOpen = false;
  const login = await RoomLogin.open('7');
  // An empty field with nothing missing: the form knows that there is a password, and asks for the
  // PIN only when it is needed.
  expect([login.shownRoomPassword, login.firstMissing]).toEqual(['', null]);
  expect((await RoomLogin.open('8')).shownRoomPassword).toBe('lily');
  expect(await login.submit(() => {})).toBeNull();
  expect([dialogMock.openedTitles, server.requests]).toEqual([['Unlock Kestro'], []]);

  login.chooseType('1');
  submit(login);
  await settle();
  // The request of the guest contains neither the saved password nor an empty one, and sending it
  // hasn't opened the unlock dialog again.
  expect(server.dataOf('ROOM_JOIN')).toEqual([{ roomNo: '7' }]);
  appLock.isOpen = true;
  expect((await RoomLogin.open('7')).shownRoomPassword).toBe('jasmine');
});

// The last three spellings contain a zero-width non-joiner, a full-width N, and a soft hyphen
// followed by a space. They look like "Noura" or nearly so, and must be recognized as the same
// name.
test.each([
  ['Noura', 'nothing'],
  ['Noura', 'an error'],
  ['Nou\u200cra', 'the names'],
  ['\uff2eoura', 'the names'],
  ['nou\u00adra ', 'an error'],
])(
  'entering as %j, a name that the account owns, requires unlocking the account even if the server sends %s',
  async (typed, answer) => {
    const names = { ok: true, data: [{ id: 123, nickname: 'Noura' }] };
    device.network.onHttp = async () => {
      // This request stays open forever, so the form can't rely on a reply or an error to
      // continue.
      if (answer === 'nothing') await new Promise(() => {});
      return answer === 'the names' ? reply(names) : reply({ ok: false }, 502);
    };
    await device.storage.encryptedArea('auth_box').write('session', { id: '12', token: 'T' });
    // The stored list lets the form recognize the name when the server sends no usable reply.
    await loginProfiles.saveServerNames([{ nameId: 123, title: 'Noura' }]);
    await appLock.setPin('111111');
    appLock.isOpen = false;
    const attempt = submit(await openGuestLogin(typed));
    // Three seconds must be enough for the form to stop waiting for the silent server and open the
    // unlock dialog.
    await device.clock.advance(3000);
    await settle();
    expect(attempt.outcome).toBeNull();
    expect([dialogMock.openedTitles, server.requests]).toEqual([['Unlock Kestro'], []]);
  },
);

test("shows the server's reason for rejecting the user, and lets them try again", async () => {
  const login = await openGuestLogin();
  server.answers.ROOM_JOIN = () => ['ERR', { code: 'ROOM_LOCKED', message: 'Members only' }];
  const refused = submit(login);
  await settle();
  expect(refused.outcome).toMatchObject({ kind: 'refused', reason: 'Members only' });

  server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: '7' }];
  const admitted = submit(login);
  await settle();
  expect(admitted.outcome).toEqual({ kind: 'inside' });
});

test('if the user replaces a name that requires a password, the login type returns to the one chosen before', async () => {
  const login = await openGuestLogin();
  server.answers.ROOM_JOIN = () => ['ERR', { code: 'NAME_PASSWORD_REQUIRED' }];
  submit(login);
  await settle();
  // The refusal has switched the form to type 3 to ask for the password of "Falcon". That doesn't
  // apply to the new name, so the guest login comes back and nothing is missing.
  login.typeName('Nour Ali');
  expect([login.loginType, login.firstMissing]).toEqual(['1', null]);
});

test("a registered name that belongs to the user's account needs no password", async () => {
  device.network.onHttp = () => reply({ ok: true, data: [{ id: 123, nickname: 'Noura' }] });
  await device.storage.encryptedArea('auth_box').write('session', { id: '12', token: 'T' });
  // A name password that has no effect would also lead to rank 0. The room must stay without a
  // message here, because `checkEnteredName` skips names that were entered with an id of the
  // account.
  const state = { roomNo: '7', selfAuthority: { rank: 0 } };
  server.answers.ROOM_JOIN = () => ['ROOM_STATE', state];
  const login = await openGuestLogin('');
  // Chosen before the name is typed, so the form first expects a password and has to drop that
  // demand once it recognizes the name.
  login.chooseType('3');
  login.typeName('noura');
  const attempt = submit(login);
  await settle();
  expect(attempt.outcome).toEqual({ kind: 'inside' });
  expect(roomTexts()).toEqual([]);
});

test("reports a missing name immediately, without waiting for the account's names", async () => {
  // The names of the account never arrive. If the form waited for them before checking its fields,
  // it would still be busy below and show no error.
  device.network.onHttp = () => new Promise(() => {});
  await device.storage.encryptedArea('auth_box').write('session', { id: '12', token: 'T' });
  const login = await openGuestLogin('');
  submit(login);
  await settle();
  expect([login.isBusy, login.errors.name]).toEqual([false, en.required]);
});

test('tells the user that their registered name has expired, and lets them use another name', async () => {
  const names = { ok: true, data: [{ id: 123, nickname: 'Noura', date_end: '2020-01-31' }] };
  device.network.onHttp = ({ url }) =>
    url.endsWith('/token') ? reply({ ok: false, error: 'NAME_EXPIRED' }, 400) : reply(names);
  await device.storage.encryptedArea('auth_box').write('session', { id: '12', token: 'T' });
  // The room's server only asks for a password. The useful reason, that the name has expired,
  // comes from the token request, and must be the one that the user sees.
  server.answers.ROOM_JOIN = () => ['ERR', { code: 'NAME_PASSWORD_REQUIRED' }];
  const login = await openGuestLogin('Noura');
  const attempt = submit(login);
  await settle();
  expect(attempt.outcome).toMatchObject({ kind: 'refused', reason: en.err_name_expired });
  login.typeName('Falcon');
  expect([login.loginType, login.firstMissing]).toEqual(['1', null]);
});

test('shows the password field to a guest whose name has a password', async () => {
  const login = await openGuestLogin();
  server.answers.ROOM_JOIN = () => ['ERR', { code: 'NAME_PASSWORD_REQUIRED' }];
  const refused = submit(login);
  await settle();
  expect(refused.outcome).toMatchObject({ kind: 'refused' });
  expect(login.loginType).toBe('3');
  // The password field has only just appeared, so it must not be marked as wrong before the user
  // has had a chance to fill it in.
  expect(Object.values(login.errors)).toEqual([null, null, null]);

  // The digits of the name's password, as an Arabic keyboard types them.
  login.typeNamePassword('٤٧١١٠٨');
  // The form converts the digits while they are typed, so the server gets the same password
  // whichever keyboard was used.
  expect(login.namePassword).toBe('471108');
  server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: '7' }];
  const admitted = submit(login);
  await settle();
  expect(admitted.outcome).toEqual({ kind: 'inside' });
});

test('a user who cancels entering a room can try again immediately, and the first attempt has no effect', async () => {
  const login = await openGuestLogin();
  // The server doesn't answer, which keeps the attempt open until the user cancels it.
  server.answers.ROOM_JOIN = () => null;
  const cancelled = submit(login);
  await device.clock.advance(500);
  cancelled.entry?.cancel();
  await settle();
  expect(cancelled.outcome).toMatchObject({ kind: 'cancelled' });
  expect(login.isBusy).toBe(false);

  server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: '7' }];
  const next = submit(login);
  await settle();
  expect(next.outcome).toEqual({ kind: 'inside' });
  // Passes both timeouts of the cancelled attempt, 70 and 120 seconds. A timer that was still
  // running would cancel the entry and throw the user out of the room that they have entered
  // since.
  await device.clock.advance(130_000);
  expect(joinStateKind()).toBe('inside');
});

test.each([
  ['accepted', { kind: 'inside' }],
  ['rejected', { kind: 'refused', reason: 'Your room entry request was rejected' }],
  ['', { kind: 'timeout', reason: expect.stringContaining('not been approved') }],
])(
  'a user waits at the door until the decision "%s" arrives or the time is up',
  async (status, outcome) => {
    server.answers.ROOM_JOIN = () => ['ROOM_GATE_WAIT', { roomNo: '7' }];
    const attempt = submit(await openGuestLogin());
    await settle();
    // Longer than the entry timeout of 70 seconds, which has no effect at the door. Only the limit
    // of 120 seconds applies there.
    await device.clock.advance(100_000);
    expect(joinStateKind()).toBe('at the door');
    expect(attempt.outcome).toBeUndefined();

    if (status === 'accepted') server.push('ROOM_STATE', { roomNo: '7' });
    else if (status) {
      server.push('ROOM_GATE_EVENT', { status, requester: { nameId: 1_900_000_001 } });
    }
    await settle();
    // Together with the 100 seconds above, this reaches the limit of 120 seconds.
    if (!status) await device.clock.advance(20_000);
    expect(attempt.outcome).toMatchObject(outcome);
  },
);

test('knocks again if the connection is lost while the user is waiting at the door', async () => {
  server.answers.ROOM_JOIN = () => ['ROOM_GATE_WAIT', { roomNo: '7' }];
  const attempt = submit(await openGuestLogin());
  await settle();
  // The connection is cut shortly before the entry timeout, and the following 5 seconds carry the
  // attempt past 70 seconds while it is cut off. That timeout ends an attempt only in the state
  // "entering", so the user must get back to the door. After 20 more seconds, the total is still
  // below 120.
  await device.clock.advance(69_000);
  const outage = vi.spyOn(device.network, 'connectTcp');
  outage.mockRejectedValue(new NetworkFailure('unreachable', 'No server'));
  server.connection.end();
  await device.clock.advance(5000);
  expect(joinStateKind()).toBe('cut off');
  outage.mockRestore();
  await device.clock.advance(20_000);
  expect([attempt.outcome, joinStateKind()]).toEqual([undefined, 'at the door']);
});

test('if the nickname is in use in another tab, the attempt to enter ends when that tab closes', async () => {
  // Simulates a lock that another tab holds for the nickname "Falcon", here in lower case.
  device.instanceLocks.heldElsewhere.add('room of falcon');
  const attempt = submit(await openGuestLogin());
  await settle();
  expect(isElsewhere(model.room.joinState)).toBe(true);
  // Once the other tab has closed, there is no reason left to show, and `RoomEntry` treats an
  // outside state without a reason text as a cancelled attempt.
  device.instanceLocks.heldElsewhere.clear();
  await device.clock.advance(10_000);
  expect(attempt.outcome).toEqual({ kind: 'cancelled' });
});

test('gives up if entering the room takes too long', async () => {
  // Signing in to the server announces an available update below, and the dialog for it stays
  // open. This holds up the entry without any failure of the network.
  dialogMock.answered = false;
  server.answers.AUTH = () => ['AUTH_OK', { nameId: 5, update: { available: true } }];
  const attempt = submit(await openGuestLogin());
  await settle();
  // With the steps of `settle`, the attempt is now just over 69 seconds old. The next second takes
  // it past the limit of 70.
  await device.clock.advance(69_000);
  expect(attempt.outcome).toBeUndefined();
  await device.clock.advance(1000);
  expect(attempt.outcome).toMatchObject({ kind: 'timeout' });
  expect(joinStateKind()).toBe('outside');
});

test.each<[string, string, JsonObject, string[]]>([
  ['a password that gives no rank', 'jasmin', {}, [en.room_password_useless]],
  ['a password in Arabic digits', '٦٥٤٣٢١', {}, [en.room_password_digits]],
  ['a password that gives a rank', 'jasmin', { selfAuthority: { rank: 2 } }, []],
  ['a password for which the server reports no rank', 'jasmin', { selfAuthority: {} }, []],
  ['the password of a closed room', 'jasmin', { room: { room_look_set: '1' } }, []],
  ['a saved password that gives no rank', '', {}, [en.room_password_useless]],
])(
  'tells the user once if their room password had no effect: %s',
  async (_, typed, serverState, lines) => {
    // `serverState` replaces the whole `selfAuthority`, so an empty object means that no rank was
    // sent, rather than rank 0. In that case `checkEnteredPassword` keeps waiting, and the user is
    // told nothing.
    const state = { roomNo: '7', selfAuthority: { rank: 0 }, ...serverState };
    server.answers.ROOM_JOIN = () => ['ROOM_STATE', state];
    // The form already has the password "rose" for room 7. The rows with a typed password
    // overwrite it, while the last one leaves it in place.
    const login = Object.assign(await openGuestLogin(), {
      loginType: '2',
      roomPasswords: { 7: 'rose' },
    });
    if (typed) login.typeRoomPassword(typed);
    submit(login);
    await settle();
    expect(roomTexts()).toEqual(lines);
    // Joining again after a lost connection isn't a new entry through the form, so the check must
    // not run a second time and repeat its message.
    void roomConnection.rejoin();
    await settle();
    expect(server.dataOf('ROOM_JOIN')).toHaveLength(2);
    expect(roomTexts()).toEqual(lines);
  },
);

/**
 * An id in the range of guests, in contrast to 123, which is that of a registered name.
 */
const GUEST_ID = 1_900_000_001;

test.each([
  ['a guest', true, { nameId: GUEST_ID }],
  ['a guest whose id arrives with the member list', true, { listedId: GUEST_ID }],
  ['a guest to whom the room password has given a rank', false, { nameId: GUEST_ID, rank: 2 }],
  ['the owner of the name', false, { nameId: 123 }],
  ['the owner, whose id arrives with the member list', false, { listedId: 123 }],
  ['a user whose id is unknown', false, {}],
])(
  'after entering with a name password, %s is told once that the name is not registered: %s',
  async (_, isTold, reply: { nameId?: number; listedId?: number; rank?: number }) => {
    // If `nameId` is undefined, the id can still come with the member list. If neither brings one,
    // `checkEnteredName` goes on waiting, and the user is told nothing. A rank other than 0 rules
    // out the message, too.
    const { nameId, listedId, rank = 0 } = reply;
    server.answers.AUTH = () => ['AUTH_OK', { nameId }];
    server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: '7', selfAuthority: { rank } }];
    const login = await openGuestLogin();
    login.chooseType('3');
    login.typeNamePassword('471108');
    submit(login);
    await settle();
    const members = [{ nameId: listedId, nickname: 'Falcon' }];
    // Sent after the entry, like servers that report the user's own id only with the list of
    // members.
    if (listedId) server.push('PRESENCE_STATE', { members });
    await settle();
    const lines = isTold ? [stripIsolateMarks(tr('name_not_registered', { name: 'Falcon' }))] : [];
    expect(roomTexts()).toEqual(lines);
    void roomConnection.rejoin();
    await settle();
    expect(server.dataOf('ROOM_JOIN')).toHaveLength(2);
    expect(roomTexts()).toEqual(lines);
  },
);

/** Signs in to an account that owns this room. The list of its rooms takes 5 seconds to load. */
async function signInAsOwner(room: JsonObject): Promise<void> {
  device.network.onHttp = async ({ url }) => {
    // Only this request is slow. The delay gives the tests time to look at the room, or to leave
    // it, before the client learns which rooms the account owns.
    if (url.endsWith('/entitlements')) await sleep(device.clock, 5000);
    return reply({ ok: true, data: { id: 12, name: 'Amal', rooms: [room] } });
  };
  await account.signIn('T');
  // `account` outlives the test, so a session left behind would make the users of later tests
  // signed in.
  onTestFinished(() => account.signOut());
}

test.each<[string, boolean, { room?: JsonObject; rank?: number; type?: '3'; isLocked?: boolean }]>([
  ['an owner with a guest login', true, {}],
  ['the owner of another room', false, { room: { number: '8' } }],
  ['the owner of a room that has expired', false, { room: { number: '7', expired: true } }],
  ['an owner who has a rank', false, { rank: 2 }],
  ['an owner with a name password', false, { type: '3' }],
  ['an owner whose account is locked', false, { isLocked: true }],
])(
  'whether %s is told once after entering how to become the owner: %s',
  async (_, isTold, { room = { number: '7' }, rank = 0, type, isLocked }) => {
    await signInAsOwner(room);
    if (isLocked) {
      await appLock.setPin('111111');
      appLock.isOpen = false;
    }
    server.answers.AUTH = () => ['AUTH_OK', { nameId: 5 }];
    server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: '7', selfAuthority: { rank } }];
    const login = await openGuestLogin();
    if (type) {
      login.chooseType(type);
      login.typeNamePassword('471108');
    }
    submit(login);
    await settle();
    // The user is already inside while the list of rooms is still loading, so the check must not
    // hold up the entry.
    expect([joinStateKind(), roomTexts()]).toEqual(['inside', []]);
    // One second more than the list needs, so a missing message below means that none is coming.
    await device.clock.advance(6000);
    const lines = isTold ? [en.own_room_as_guest] : [];
    expect(roomTexts()).toEqual(lines);
    void roomConnection.rejoin();
    await settle();
    expect(server.dataOf('ROOM_JOIN')).toHaveLength(2);
    expect(roomTexts()).toEqual(lines);
  },
);

test.each([
  ['has been kicked', async () => server.push('ROOM_LEAVE', { roomNo: '7', reason: 'kicked' })],
  [
    'has entered another room',
    async () => {
      void roomConnection.leave('for good');
      await settle();
      const login = await RoomLogin.open('8');
      login.typeName('Falcon');
      submit(login);
    },
  ],
])(
  'an owner who %s before the list of their rooms arrives is not told how to enter as the owner',
  async (_, leave) => {
    await signInAsOwner({ number: '7' });
    const selfAuthority = { rank: 0 };
    // Returns the data of the request, so the answer fits room 7 as well as room 8. The rank is 0
    // in both, so nothing but leaving can prevent the message.
    server.answers.ROOM_JOIN = ({ data }) => ['ROOM_STATE', { ...data, selfAuthority }];
    submit(await openGuestLogin());
    await settle();
    // Happens within the 5 seconds that the list takes. When it arrives, room 7 is in it and would
    // qualify, but the user is no longer inside.
    await leave();
    await device.clock.advance(6000);
    // Checks only for this message, since being removed from the room may add lines of its own.
    expect(roomTexts()).not.toContain(en.own_room_as_guest);
  },
);
