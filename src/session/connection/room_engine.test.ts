/*
 * Runs the app's shared room engine against a fake platform and a scripted realtime server. Before
 * each test, the server is set up to accept the user; a test then replaces single answers, pushes
 * messages or breaks the connection, and moves the fake clock. Results are read from the engine's
 * answers, the shared model, the chat texts and the requests that the server received. Because
 * engine, model and settings outlive a test, each one starts from a reset room and ends with a
 * closed connection.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { en } from '../../i18n/en';
import { tr } from '../../i18n/translations';
import type { DirectoryRoom } from '../../model/directory';
import { cutOff, INSIDE } from '../../model/join_state';
import { model } from '../../model/model';
import { type FakePlatform, fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { setPlatform } from '../../platform/platform';
import { FakeRealtimeServer } from '../../remote/fake_realtime_server';
import { serverConfig } from '../../remote/server_config';
import { sessionStore } from '../../remote/session_store';
import { personalSettings } from '../../settings/personal_settings';
import type { JsonObject } from '../../text/lenient_json';
import { chooseStatus } from '../members/own_status';
import { muteRoomSound } from '../mic/mic_mutes';
import { setRoomVoiceFactory } from '../mic/room_voice';
import { FakeVoice, lostTurn } from '../mic/testing';
import { removalText } from '../removal_text';
import { currentSession, reachableSession } from '../room_session';
import { roomTexts } from '../testing';
import { roomEngine } from './room_engine';
import type { Refusal } from './room_stay';

/** Dialogs stay open, as if the user weren't looking at the phone. */
vi.mock('../../ui/dialogs', () => ({ showDialog: () => new Promise(() => {}) }));

/**
 * Nour is the app's user in these tests, and Sara is the other member.
 */
const NOUR = { nameId: 5, nickname: 'Nour' };
const SARA = { nameId: 6, nickname: 'Sara' };
const ROOM_STATE = { roomNo: '7', members: [NOUR, SARA] };

let device: FakePlatform;
let server: FakeRealtimeServer;

beforeEach(() => {
  device = fakePlatform();
  device.network.onHttp = () => reply({ data: {} });
  setPlatform(device);
  server = new FakeRealtimeServer(device.network);
  server.answers.AUTH = () => ['AUTH_OK', { sessionId: 's', nameId: NOUR.nameId }];
  server.answers.ROOM_JOIN = () => ['ROOM_STATE', ROOM_STATE];
  model.resetRoom();
  model.room.number = '7';
  model.ownNickname = 'Nour';
  // Starts at 0, so that a test which later finds 5 here proves that the id came from the server.
  model.ownNameId = 0;
  model.loginType = '1';
});

// The engine is shared, so a connection left open here would make the next `enter` find the user
// already inside and send no new join request.
afterEach(() => roomEngine.close());

const enter = () => roomEngine.enterRoom(0, 'Nour', '7');
const joinStateKind = () => model.room.joinState.kind;
const rejoin = () => roomEngine.returnToRoom(0, 'Nour', '7');
const members = () => model.room.members.all.map(({ nickname }) => nickname);

/** Lets this time pass, handles everything that arrives, and then returns the result of the operation. */
async function after<T>(milliseconds: number, operation: Promise<T>): Promise<T | 'unsettled'> {
  // Stays 'unsettled' while the operation is pending. Awaiting the operation directly could hang a
  // test, because the fake clock moves only when a test advances it.
  let result: T | 'unsettled' = 'unsettled';
  void operation.then((value) => {
    result = value;
  });
  // These turns let a chain of requests and replies finish before time passes, so that timers
  // started by the last reply still get the full number of milliseconds.
  for (let turn = 0; turn < 4; turn++) await device.clock.advance(0);
  await device.clock.advance(milliseconds);
  // One more turn handles whatever the last timers have triggered.
  await device.clock.advance(0);
  return result;
}

test("entering shows the members and reports the user's state to the server", async () => {
  expect(await after(0, enter())).toBe(INSIDE);
  // The spaces around the number check that rooms are compared by their trimmed number.
  expect(roomEngine.joinStateIn(' 7 ')).toBe(INSIDE);
  expect(joinStateKind()).toBe('inside');
  expect(model.ownNameId).toBe(5);
  expect(members()).toEqual(['Nour', 'Sara']);
  for (const op of ['PRESENCE_GET', 'ROOM_SETTINGS_GET', 'DM_PULL']) {
    expect(server.dataOf(op), op).toHaveLength(1);
  }
  // For arrays, `toMatchObject` also compares the length, so exactly these two reports may be
  // sent. Settings that still have their default, such as an unmuted sound, are left out.
  expect(server.dataOf('ROOM_SELF_STATE')).toMatchObject([
    { action: 'app_visibility', value: 'visible' },
    { action: 'private_policy', value: 'all' },
  ]);
  // Entering a room that the user is already in succeeds without a second join request.
  expect(await after(0, enter())).toBe(INSIDE);
  expect(server.dataOf('ROOM_JOIN')).toHaveLength(1);
});

test('a guest gets a new id with each connection, even if the server sends it only in the member list', async () => {
  const [first, next] = [1_900_000_001, 1_900_000_002];
  const enterAs = async (nameId: number, idFields: object) => {
    server.answers.AUTH = () => ['AUTH_OK', { sessionId: 's', ...idFields }];
    const members = [{ ...NOUR, nameId }];
    server.answers.ROOM_JOIN = () => ['ROOM_STATE', { ...ROOM_STATE, members }];
    await after(0, enter());
  };
  await enterAs(first, { nameId: first });
  // Without this, the next `enterAs` would find the user inside and never ask the server for a new
  // id.
  await roomEngine.close();
  // The sign-in reply now has no id, so it can come only from the member list, through the
  // matching nickname. A leftover id from the first connection would fail the check below.
  await enterAs(next, {});
  expect(model.ownNameId).toBe(next);
});

// The server's own text is shown if it is written for people: 'Until Friday' appears, while texts
// that look like codes, such as 'block_ip' or 'db_down', give way to the app's wording. ROOM_FULL
// has a wording of its own that wins over 'No place', but the unknown code 'Full' has none, so
// there 'No place' is shown. Entities and line breaks are converted, and a break at the end is
// dropped.
test.each([
  [{ code: 'name_expired' }, 'This name has expired'],
  [{ code: 'BANNED', message: 'block_ip' }, 'You are banned in this room'],
  [{ code: 'BANNED', message: 'BANNED' }, 'You are banned in this room'],
  [{ code: 'BANNED', message: 'E17' }, 'You are banned in this room'],
  [{ error: 'BANNED' }, 'You are banned in this room'],
  [{ code: 'BANNED', message: 'Until Friday' }, 'Until Friday'],
  [{ code: 'ROOM_FULL', message: 'No place' }, 'The room is full'],
  [{ code: 'E_17', message: 'db_down' }, en.room_entry_refused],
  [{ code: 'ROOM_LOCKED', message: 'It&#39;s closed<br>Come at 8<br>' }, "It's closed\nCome at 8"],
  [{ code: 'Full', message: 'No place' }, 'No place'],
])('the rejection %j is shown as "%s" and closes the connection', async (data, text) => {
  server.answers.ROOM_JOIN = () => ['ERR', data];
  expect(await after(0, enter())).toMatchObject({ kind: 'refused', message: text });
  expect(server.connection.closed).toBe(true);
  expect(joinStateKind()).toBe('outside');
  // A refused entry must leave no timer behind that could act on a later attempt.
  expect(device.clock.pending).toBe(0);
});

// A ban is recognized in `code`, in `error` and in `details.code`, even when the outer code is a
// different one such as FORBIDDEN.
test.each<[Refusal['cause'], readonly JsonObject[]]>([
  ['temporary', ['ROOM_FULL', 'CONNECTION_REFUSED', 'BAN_CHECK_FAILED'].map((code) => ({ code }))],
  ['permanent', ['final_ban', 'DEVICE_BANNED', 'ROOM_ENTRY_REJECTED'].map((code) => ({ code }))],
  ['permanent', [{ error: 'BANNED' }, { code: 'FORBIDDEN', details: { code: 'BANNED' } }]],
])(
  'the error code decides whether a rejection is permanent: it is %s for each of %j',
  async (cause, refusals) => {
    // Each refusal closes its connection, so every round of this loop begins with a new one.
    for (const data of refusals) {
      server.answers.ROOM_JOIN = () => ['ERR', data];
      expect(await after(0, enter())).toMatchObject({ cause });
    }
  },
);

test.each([
  ['ROOM_NOT_FOUND', en.room_entry_error_generic],
  ['SESSION_EXPIRED', en.room_entry_error_generic],
  ['SERVER_ERROR', en.room_entry_refused],
])(
  'after the error %s, the message promises a retry only to users who were already inside',
  async (code, message) => {
    server.answers.ROOM_JOIN = () => ['ERR', { code }];
    expect(await after(0, enter())).toMatchObject({ message });
    // Marks the user as someone who was inside and lost the room. The server's answer stays the
    // same, so only this state can account for the different message.
    model.room.joinState = cutOff(INSIDE);
    expect(await after(0, rejoin())).toMatchObject({ message: en.room_servers_awaited });
  },
);

// In an open room the typed form goes first: the Arabic form of 654321 is refused, then the Latin
// form is accepted. In a closed room the order is reversed, so 777 is refused before its Arabic
// form succeeds. A password typed in Latin digits, such as 999, has no second form and is sent
// once.
test.each([
  ['٦٥٤٣٢١', 'open', 'inside', ['٦٥٤٣٢١', '654321']],
  ['٧٧٧', 'open', 'inside', ['٧٧٧']],
  // Every wrong password counts against the user there, so Latin digits are tried first.
  ['٦٥٤٣٢١', 'closed', 'inside', ['654321']],
  ['٧٧٧', 'closed', 'inside', ['777', '٧٧٧']],
  ['٩٩٩', 'closed', 'refused', ['999', '٩٩٩']],
  ['999', 'closed', 'refused', ['999']],
] as const)(
  'tries a password with both Arabic and Latin digits if necessary: %s in a room listed as %s',
  async (typed, lock, kind, expected) => {
    model.directory.update([], [{ number: '7', lock } as DirectoryRoom]);
    // The server accepts one password only in Latin digits and the other only in Arabic digits.
    // Always converting, or never converting, would therefore fail in one of the rows.
    server.answers.ROOM_JOIN = ({ data }) =>
      ['654321', '٧٧٧'].includes(String(data?.roomPassword))
        ? ['ROOM_STATE', ROOM_STATE]
        : ['ERR', { code: 'ROOM_LOCKED' }];
    model.room.password = typed;
    expect(await after(0, enter())).toMatchObject({ kind });
    const passwords = server.dataOf('ROOM_JOIN').map((data) => data?.roomPassword);
    expect(passwords).toEqual(expected);
  },
);

test('does not try to enter without a nickname or an id', async () => {
  const message = tr('room_name_or_number_empty');
  expect(await roomEngine.enterRoom(0, ' ', '7')).toMatchObject({ kind: 'refused', message });
  // The refusal comes before any connection is opened. A blank nickname together with the id 0
  // leaves nothing to sign in with.
  expect(device.network.connections).toHaveLength(0);
});

test('waits at the door on the open connection until the user is let in', async () => {
  const message = 'We&#39;ll open soon<br>';
  server.answers.ROOM_JOIN = () => ['ROOM_GATE_WAIT', { ok: false, roomNo: '7', message }];
  const door = { kind: 'at the door', message: "We'll open soon", isReturning: false };
  expect(await after(0, enter())).toEqual(door);
  // Being at the door counts as an answer, so the first call has already resolved. Returning now
  // gives the same state and sends no second join request, which could cost the user their place
  // on the open connection.
  expect(await after(0, rejoin())).toEqual(door);
  expect(joinStateKind()).toBe('at the door');
  expect(server.dataOf('ROOM_JOIN')).toHaveLength(1);

  // Nobody is waiting for a reply at this point, so the engine itself has to turn this unrequested
  // message into a completed entry, including the steps that follow one, such as fetching private
  // messages.
  server.push('ROOM_STATE', ROOM_STATE);
  await device.clock.advance(0);
  expect(roomEngine.joinStateIn('7')).toBe(INSIDE);
  expect(joinStateKind()).toBe('inside');
  expect(server.dataOf('DM_PULL')).toHaveLength(1);
});

// With 0 moderators the server's promise would mislead, so the app's own text replaces it. A
// missing count is not treated as 0: the test above sends none and sees the server's message.
test.each([
  [2, 'In a moment'],
  [0, en.door_unattended],
])(
  'if %i moderators can open the door, the waiting user sees the message %j',
  async (approverCount, shownText) => {
    const message = 'In a moment';
    server.answers.ROOM_JOIN = () => ['ROOM_GATE_WAIT', { roomNo: '7', message, approverCount }];
    await after(0, enter());
    expect(model.room.joinState).toMatchObject({ message: shownText });
  },
);

test('a user who reconnects only to leave does not enter the room if the door opens', async () => {
  await after(0, enter());
  server.connection.fail();
  await device.clock.advance(0);
  // Set by hand, as if the user had chosen to leave during the outage. The engine must keep this
  // state when the door opens.
  model.room.joinState = { kind: 'leaving' };
  server.answers.ROOM_JOIN = () => ['ROOM_GATE_WAIT', { roomNo: '7' }];
  await after(0, rejoin());
  server.push('ROOM_STATE', ROOM_STATE);
  await device.clock.advance(0);
  expect(joinStateKind()).toBe('leaving');
  // The one request stems from the first entry. A second one would mean that the open door had
  // been treated as a new entry.
  expect(server.dataOf('DM_PULL')).toHaveLength(1);
});

test.each(['ROOM_STATE', 'PRESENCE_STATE'])(
  'if the reply to joining a room is lost, the message %s confirms that the user is inside',
  async (op) => {
    // Without an answer function the join request gets no reply, and the entry depends on messages
    // that are pushed later.
    server.answers.ROOM_JOIN = undefined;
    const entering = enter();
    await after(1000, entering);
    // A list for the right room proves nothing while the user is missing from it, so the entry
    // must stay open until Nour appears.
    server.push('PRESENCE_STATE', { roomNo: '7', members: [SARA] });
    expect(await after(0, entering)).toBe('unsettled');
    server.push(op, ROOM_STATE);
    expect(await after(0, entering)).toBe(INSIDE);
    expect(roomEngine.joinStateIn('7')).toBe(INSIDE);
  },
);

test('a join without a reply succeeds if the member list contains the user', async () => {
  server.answers.ROOM_JOIN = undefined;
  let lists = 0;
  server.answers.PRESENCE_GET = () => {
    lists += 1;
    return ['PRESENCE_STATE', { roomNo: '7', members: lists < 3 ? [SARA] : [SARA, NOUR] }];
  };
  const entering = enter();
  // The first two lists lack the user and the third contains them. The entry must therefore still
  // be open after 31,350 ms and be complete 900 ms later, at 32,250 ms.
  expect(await after(30_000 + 450 + 900, entering)).toBe('unsettled');
  expect(await after(900, entering)).toBe(INSIDE);
  expect(joinStateKind()).toBe('inside');
});

test('a join without a reply fails if the member list never contains the user', async () => {
  server.answers.ROOM_JOIN = undefined;
  const message = tr('room_entry_error_timeout');
  // The cause is 'unknown' because the server has neither refused the user nor confirmed them.
  expect(await after(60_000, enter())).toMatchObject({ cause: 'unknown', message });
  // The search for the user in the member list is limited to four requests, after which the entry
  // fails and the connection closes.
  expect(server.dataOf('PRESENCE_GET')).toHaveLength(4);
  expect(server.connection.closed).toBe(true);
});

test('a second attempt to enter replaces the first one, whose connection is closed', async () => {
  const { AUTH } = server.answers;
  // Leaves the first attempt stuck at sign-in. The original answer is put back below, so that only
  // the second attempt can get through.
  server.answers.AUTH = undefined;
  const first = enter();
  expect(await after(1000, first)).toBe('unsettled');
  server.answers.AUTH = AUTH;
  expect(await after(0, enter())).toBe(INSIDE);
  // The replaced attempt still settles, so its caller doesn't wait forever. Its message is empty
  // because there is nothing to tell a user who is inside by now.
  expect(await after(12_000, first)).toMatchObject({ kind: 'refused', message: '' });
  expect(device.network.connections.map(({ closed }) => closed)).toEqual([true, false]);
  expect(roomEngine.joinStateIn('7')).toBe(INSIDE);
});

test('closing cancels an entry in progress', async () => {
  server.answers.ROOM_JOIN = undefined;
  const entering = enter();
  await after(1000, entering);
  await roomEngine.close();
  // A late confirmation must not bring the user into a room whose connection they have closed.
  server.push('ROOM_STATE', ROOM_STATE);
  expect(await after(60_000, entering)).toMatchObject({ kind: 'refused' });
  expect(roomEngine.isConnected).toBe(false);
  expect(joinStateKind()).toBe('outside');
  expect(members()).toEqual([]);
  expect(device.clock.pending).toBe(0);
});

test('does not open a new connection if the user leaves while the app checks whether they are still inside', async () => {
  // With neither the join nor the member list answered, the returning call can't find out whether
  // the user is inside and keeps waiting. Closing has to end that wait, and the single connection
  // below shows that no fresh attempt follows it.
  server.answers.ROOM_JOIN = undefined;
  server.answers.PRESENCE_GET = undefined;
  await after(1000, enter());
  const coming = rejoin();
  await after(1000, coming);
  await roomEngine.close();
  expect(await after(60_000, coming)).toMatchObject({ kind: 'refused' });
  expect(device.network.connections).toHaveLength(1);
});

test('reports a lost connection once, and after reconnecting removes members who have left in the meantime', async () => {
  let losses = 0;
  roomEngine.onConnectionLost = () => {
    losses += 1;
  };
  await after(0, enter());
  server.connection.fail();
  await device.clock.advance(0);
  // The engine reports the loss through the callback but leaves the join state and the members
  // alone, so the room stays on screen during the outage. What happens next is up to the owner of
  // the callback.
  expect([losses, roomEngine.isConnected, joinStateKind()]).toEqual([1, false, 'inside']);
  expect(members()).toEqual(['Nour', 'Sara']);

  server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: '7', members: [NOUR] }];
  expect(await after(0, rejoin())).toBe(INSIDE);
  expect(members()).toEqual(['Nour']);
  // Sara's absence is learned from comparing lists, not from an event, so no chat line announces
  // it.
  expect(roomTexts()).toEqual([]);
  expect(losses).toBe(1);
});

test.each([
  ['ERR', { code: 'SESSION_REPLACED' }],
  ['ROOM_LEAVE', { reason: 'session_replaced' }],
  ['ROOM_LEAVE', { reason: 'duplicate_login' }],
])('after %s %j, shows that a newer session has taken over the name', async (op, data) => {
  await after(0, enter());
  server.push(op, data);
  await device.clock.advance(0);
  // A takeover ends the stay with 'out'. If it were handled like a lost connection, the state
  // would remain 'inside', and two sessions could keep pushing each other out.
  expect(joinStateKind()).toBe('out');
});

test("sends the user's mutes and status over a new connection, and keeps the sound muted", async () => {
  const voice = new FakeVoice();
  setRoomVoiceFactory(() => voice);
  const ownTurn = lostTurn('by the user');
  // Set before entering, so the engine must read these values from the model; it can't rely on
  // seeing them change.
  Object.assign(model.room, { soundMuted: true, ownTurn, chosenStatus: 2 });
  await after(0, enter());
  // The first report, the app's visibility, is skipped here.
  expect(server.dataOf('ROOM_SELF_STATE').slice(1)).toMatchObject([
    { action: 'private_policy' },
    { action: 'output_mute', value: true },
    { action: 'mic_self_mute', value: true },
    { action: 'state', value: '2' },
  ]);
  expect(voice.outputMuted).toBe(true);
});

test('sends a new private message setting to the server immediately', async () => {
  await after(0, enter());
  personalSettings.pmPolicy = 'none';
  // Read before the setting is restored, because restoring it sends another message that would
  // then be the last one. Restoring before the check also keeps a failure from leaving 'none'
  // behind for other tests.
  const sent = server.dataOf('ROOM_SELF_STATE').at(-1);
  personalSettings.pmPolicy = 'all';
  expect(sent).toMatchObject({ action: 'private_policy', value: 'none' });
});

describe('while the server is not ready', () => {
  /** The values that the server has accepted, in order. */
  let accepted: (string | boolean)[][];
  // The error code that answers every state report, or null while the server accepts them.
  let refusal: string | null;

  beforeEach(() => {
    [accepted, refusal] = [[], null];
    server.answers.MIC_REQUEST = () => ['MIC_REQUEST_OK', { status: 'ON_MIC' }];
    server.answers.ROOM_SELF_STATE = ({ data }) => {
      if (refusal !== null) return ['ERR', { code: refusal }];
      accepted.push([data!.action, data!.value] as string[]);
      return ['ROOM_SELF_STATE_OK'];
    };
    personalSettings.pmPolicy = 'none';
  });
  afterEach(() => {
    personalSettings.pmPolicy = 'all';
  });

  // Even the unknown code E_17 counts as a passing problem, so settings are given up only after
  // errors known to be final.
  test.each(['SERVER_BUSY', 'NOT_IN_ROOM', 'TOO_MANY_REQUESTS', 'E_17'])(
    'only the latest value of each setting is sent again after the error %s',
    async (code) => {
      refusal = code;
      const ownTurn = lostTurn('by the user');
      Object.assign(model.room, { soundMuted: true, ownTurn, chosenStatus: 2 });
      await after(20_000, enter());
      muteRoomSound(false);
      chooseStatus(3);
      await device.clock.advance(20_000);
      refusal = null;
      chooseStatus(4);
      await device.clock.advance(60_000);
      // The status went from 2 to 3 to 4, but only '4' may arrive, and the withdrawn mute appears
      // only as 'output_unmute'. An older value that stayed queued could overwrite a newer one.
      // The list is sorted because the order of different settings doesn't matter here.
      expect(accepted.toSorted()).toEqual([
        ['app_visibility', 'visible'],
        ['mic_self_mute', true],
        ['output_unmute', false],
        ['private_policy', 'none'],
        ['state', '4'],
      ]);
    },
  );

  test('settings are not sent again after the connection has ended or after a permanent rejection', async () => {
    refusal = 'FORBIDDEN';
    await after(60_000, enter());
    const sentCount = server.dataOf('ROOM_SELF_STATE').length;
    // Visibility and message policy were each sent once, and 60 seconds brought no repetition, so
    // FORBIDDEN is final.
    expect(sentCount).toBe(2);
    refusal = 'SERVER_BUSY';
    chooseStatus(3);
    // Lets the busy reply arrive, so that a repetition is due when the connection closes. The
    // count may then grow by the first attempt only.
    await device.clock.advance(0);
    await roomEngine.close();
    await device.clock.advance(60_000);
    expect(server.dataOf('ROOM_SELF_STATE')).toHaveLength(sentCount + 1);
  });
});

test("tells the server when the app goes to the background, and sends the user's full state when it returns", async () => {
  await after(0, enter());
  const start = server.dataOf('ROOM_SELF_STATE').length;
  model.isAppInForeground = false;
  model.isAppInForeground = true;
  await after(0, roomEngine.probeConnection());
  // Exactly three reports may follow: 'visible' appears once, together with the message policy
  // from the full state, even though the app both returned and probed the connection.
  expect(server.dataOf('ROOM_SELF_STATE').slice(start)).toMatchObject([
    { action: 'app_visibility', value: 'hidden' },
    { action: 'app_visibility', value: 'visible' },
    { action: 'private_policy' },
  ]);
});

test('settings that were reset while offline are sent once after the reconnect', async () => {
  server.answers.ROOM_SELF_STATE = () => ['ROOM_SELF_STATE_OK'];
  await after(0, enter());
  muteRoomSound(true);
  chooseStatus(3);
  // Gives the server time to accept the mute and the status, so that it holds values which differ
  // from the defaults.
  await device.clock.advance(5000);
  server.connection.fail();
  await device.clock.advance(0);
  // Both settings return to their defaults while no connection exists to carry the change.
  muteRoomSound(false);
  chooseStatus(0);
  const before = server.dataOf('ROOM_SELF_STATE').length;
  await after(0, rejoin());
  // Defaults are normally left out, but the server last accepted a mute and the status 3. It has
  // to be told about the reset, or it would keep showing the old values.
  expect(server.dataOf('ROOM_SELF_STATE').slice(before)).toMatchObject([
    { action: 'app_visibility', value: 'visible' },
    { action: 'private_policy' },
    { action: 'output_unmute', value: false },
    { action: 'state', value: '0' },
  ]);
  // Once the server has accepted the reset, the defaults are left out again. The offset of 4 skips
  // the reports checked above.
  await after(0, roomEngine.probeConnection());
  expect(server.dataOf('ROOM_SELF_STATE').slice(before + 4)).toMatchObject([
    { action: 'app_visibility' },
    { action: 'private_policy' },
  ]);
});

test.each(['AUTH', 'ROOM_JOIN'])(
  'if the token for a name cannot be loaded, the app retries instead of asking for a password (%s rejected)',
  async (op) => {
    server.answers[op] = () => ['ERR', { code: 'NAME_PASSWORD_REQUIRED' }];
    device.network.onHttp = () => reply({}, 503);
    const rejoinWithName = async () => {
      // The id 55 stands for a name that needs proof, unlike the 0 used by `rejoin`.
      const answer = await after(0, roomEngine.returnToRoom(55, 'Nour', '7'));
      const { cause, message } = answer as Refusal;
      return [cause, message];
    };
    expect(await rejoinWithName()).toEqual(['temporary', en.err_name_password_required]);
    model.loginType = '3';
    const account = { id: '1', name: 'Nour', email: '', avatarIndex: 0, token: 't' };
    await sessionStore.write(account);
    expect(await rejoinWithName()).toEqual(['temporary', en.room_proof_awaited]);
    // Even when the token request itself says that the name has expired, the cause stays
    // temporary; only the message changes.
    device.network.onHttp = () => reply({ ok: false, error: 'NAME_EXPIRED' }, 400);
    expect(await rejoinWithName()).toEqual(['temporary', en.err_name_expired]);
    // The user has signed out in another tab, so they can use this name only with its password.
    await sessionStore.remove();
    // A stored password is another way to prove the name, so the message about the ended account
    // session appears only after it is cleared below.
    model.namePassword = '471108';
    expect((await rejoinWithName())[0]).toBe('temporary');
    model.namePassword = '';
    expect(await rejoinWithName()).toEqual(['temporary', en.account_session_ended]);
  },
);

test('enters with a name token from the account, or without a token if that takes too long', async () => {
  // The spaces check that the token is trimmed before it is used: the sign-in below carries 'T'.
  const token = { ok: true, token: ' T ' };
  device.network.onHttp = ({ url }) =>
    reply(url.endsWith('/names/55/token') ? token : { data: {} });
  expect(await after(0, roomEngine.enterRoom(55, 'Nour', '7'))).toBe(INSIDE);
  await roomEngine.close();
  // Entering doesn't wait for the server configuration either, which is requested at the same time.
  serverConfig.expire();
  // No HTTP request is answered from here on. The entry must still finish within 5 seconds, and
  // its sign-in then names the id 55 instead of carrying a token.
  device.network.onHttp = () => new Promise(() => {});
  expect(await after(5000, roomEngine.enterRoom(55, 'Nour', '7'))).toBe(INSIDE);
  expect(server.dataOf('AUTH')).toMatchObject([{ nameToken: 'T' }, { nameId: 55 }]);
});

test('an unanswered update offer does not keep a reconnecting user out of the room', async () => {
  await after(0, enter());
  server.connection.fail();
  // The dialog mock never resolves, so if the engine waited for the user's answer to this offer,
  // the rejoin would remain unsettled.
  server.answers.AUTH = () => ['AUTH_OK', { update: { available: true, stableBuild: 9 } }];
  await device.clock.advance(0);
  model.room.joinState = cutOff(INSIDE);
  expect(await after(0, rejoin())).toBe(INSIDE);
});

test('a kick ends the stay even though the connection stays open, and a chat line reports it', async () => {
  await after(0, enter());
  server.push('ROOM_LEAVE', { roomNo: '7', reason: 'kicked' });
  // Arrives after the kick and lists the user as a member with the microphone. If the engine
  // applied it, the user would be back inside and the checks below would find members and a
  // microphone holder.
  server.push('ROOM_STATE', { ...ROOM_STATE, mic: { holders: [NOUR] } });
  await device.clock.advance(10_000);
  expect(joinStateKind()).toBe('out');
  expect(model.room.micHolders).toEqual([]);
  // An open connection doesn't mean that the user is in the room, so callers have to ask for the
  // join state as well.
  expect(roomEngine.joinStateIn('7')).toBeUndefined();
  expect(roomEngine.isConnected).toBe(true);
  expect(members()).toEqual([]);
  expect(roomTexts()).toEqual(['You were removed from the room']);
});

test.each(['server_restart', 'shutdown', ''])(
  'a user who is removed from the room with the reason "%s" reconnects automatically',
  async (reason) => {
    const lost = vi.fn();
    roomEngine.onConnectionLost = lost;
    await after(0, enter());
    server.push('ROOM_LEAVE', { roomNo: '7', reason });
    await device.clock.advance(0);
    // Such a removal is treated like a lost connection: the room stays on screen and the callback
    // runs once. An empty reason counts as well, because it doesn't say that anybody removed the
    // user.
    expect([joinStateKind(), members(), lost.mock.calls.length]).toEqual([
      'inside',
      ['Nour', 'Sara'],
      1,
    ]);
    expect(await after(0, rejoin())).toBe(INSIDE);
    // The return needs a new join request, since the server has dropped the user.
    expect(server.dataOf('ROOM_JOIN')).toHaveLength(2);
  },
);

test.each([
  ['kick', 'You were removed from the room'],
  ['ban', 'You were banned from the room'],
])('a %s ends the stay, whatever the server sends afterwards', async (action, words) => {
  await after(0, enter());
  // The same event about another member must not affect the user's own stay.
  server.push('ROOM_MOD_EVENT', { action, targetNameId: 6, targetNickname: 'Sara' });
  await device.clock.advance(0);
  expect(joinStateKind()).toBe('inside');
  server.push('ROOM_MOD_EVENT', { action, targetNameId: 5, targetNickname: 'Nour' });
  server.push('ROOM_LEAVE', { roomNo: '7', reason: '' });
  server.connection.fail();
  await device.clock.advance(0);
  expect(joinStateKind()).toBe('out');
  // After the first two lines only one may follow: the leave message and the broken connection
  // must not report the removal again or replace its reason.
  expect(roomTexts().slice(2)).toEqual([words]);
});

// The event carries a nickname but no id, so it is only a suspicion that the user is meant. A
// disconnection 4,000 ms later confirms it and one after 6,000 ms doesn't. A reason such as
// 'server_restart' explains the disconnection by itself, and a mute never leads to a ban.
test.each([
  ['ban', 0, '', 'out'],
  ['ban', 4000, null, 'out'],
  ['ban', 6000, null, 'inside'],
  ['ban', 0, 'server_restart', 'inside'],
  ['mute', 0, null, 'inside'],
])(
  'a user who is disconnected soon after a ban of their nickname counts as banned (%s, %i ms, reason %j: %s)',
  async (...row) => {
    const [action, late, reason, left] = row;
    await after(0, enter());
    server.push('ROOM_MOD_EVENT', { action, targetNickname: 'Nour' });
    await device.clock.advance(late);
    // Null means that the connection ends without a word; other values are sent as the reason of a
    // leave message.
    if (reason === null) server.connection.end();
    else server.push('ROOM_LEAVE', { roomNo: '7', reason });
    await device.clock.advance(0);
    expect(joinStateKind()).toBe(left);
    expect(roomTexts().includes('You were banned from the room')).toBe(left === 'out');
  },
);

test('a ban during an outage ends the stay, too', async () => {
  await after(0, enter());
  server.connection.fail();
  server.answers.ROOM_JOIN = () => ['ERR', { code: 'BANNED' }];
  await device.clock.advance(0);
  expect(await after(0, rejoin())).toMatchObject({ cause: 'permanent' });
  // A user who was inside ends up 'out' and gets a chat line, whereas a refused first entry leads
  // to 'outside'.
  expect(joinStateKind()).toBe('out');
  expect(roomTexts()).toEqual(['You were banned from the room']);
  expect(removalText()).toBe('You are banned in this room');
});

describe('if the server may have forgotten the user', () => {
  const refuse = (): ['ERR', JsonObject] => ['ERR', { code: 'NOT_IN_ROOM' }];
  const list = (): ['PRESENCE_STATE', JsonObject] => ['PRESENCE_STATE', ROOM_STATE];
  const listWithoutUser = { roomNo: '7', members: [SARA] };
  const listRequests = () => server.dataOf('PRESENCE_GET').length;

  beforeEach(async () => {
    server.answers.PRESENCE_GET = list;
    await after(5000, enter());
  });

  test.each<[string, string, JsonObject]>([
    ['an error reply', 'ERR', { code: 'NOT_IN_ROOM' }],
    ['an error reply named after its request', 'CHAT_SEND_ERR', { code: 'NOT_IN_ROOM' }],
    ['a member list without the user', 'PRESENCE_STATE', listWithoutUser],
    ['an event that the user has left', 'ROOM_EVENT', { type: 'leave', nameId: 5, member: NOUR }],
  ])(
    'after %s, the user counts as outside only if the server also refuses to send the member list',
    async (_, op, data) => {
      // In this first round the server still lists the user when asked, which clears the
      // suspicion.
      server.push(op, data);
      await device.clock.advance(5000);
      expect(joinStateKind()).toBe('inside');

      server.answers.PRESENCE_GET = refuse;
      // A list with the user confirms the stay again before the second round. Without it, the
      // message below might not start a new check, because repeated doubts without a confirmation
      // in between are checked only once.
      server.push('PRESENCE_STATE', ROOM_STATE);
      server.push(op, data);
      await device.clock.advance(5000);
      // Only the place in the room is lost, not the connection, so 'cut off' and connected go
      // together until the join request is repeated.
      expect([joinStateKind(), roomEngine.isConnected]).toEqual(['cut off', true]);
      expect(await after(0, rejoin())).toBe(INSIDE);
      expect(server.dataOf('ROOM_JOIN')).toHaveLength(2);
    },
  );

  test('the app checks only once whether the user is still inside, even if later member lists leave them out, too', async () => {
    // The answer to the check leaves the user out as well. If each such list started another
    // check, the requests would never end.
    server.answers.PRESENCE_GET = () => ['PRESENCE_STATE', listWithoutUser];
    server.push('PRESENCE_STATE', listWithoutUser);
    const before = listRequests();
    await device.clock.advance(60_000);
    expect([joinStateKind(), listRequests() - before]).toEqual(['inside', 1]);
  });

  test("the user stays in the room if the server's member list was only some seconds out of date", async () => {
    server.answers.PRESENCE_GET = refuse;
    server.push(...refuse());
    // A refusal at this stage must not be final. The list that follows settles the matter in the
    // user's favor, whereas 5 seconds of refusals lead to 'cut off' in the test above.
    await device.clock.advance(3000);
    server.answers.PRESENCE_GET = list;
    await device.clock.advance(5000);
    expect(joinStateKind()).toBe('inside');
  });

  test('the app does not check whether the user is inside while they wait at the door', async () => {
    // A waiting user is not a member yet, so NOT_IN_ROOM is no news, and a check could wrongly end
    // the wait.
    model.room.joinState = { kind: 'at the door', message: '', isReturning: true };
    const before = listRequests();
    server.answers.PRESENCE_GET = refuse;
    server.push(...refuse());
    await device.clock.advance(60_000);
    expect([joinStateKind(), listRequests() - before]).toEqual(['at the door', 0]);
  });

  test('the user can continue without reconnecting if a new member list contains them', async () => {
    server.answers.PRESENCE_GET = refuse;
    server.push(...refuse());
    await device.clock.advance(5000);
    // Adds doubt about the connection to the lost place, so that no session counts as reachable.
    // The pushed room state has to clear both.
    roomEngine.markPossiblyLost();
    expect([joinStateKind(), reachableSession()]).toEqual(['cut off', null]);
    server.push('ROOM_STATE', ROOM_STATE);
    await device.clock.advance(0);
    // The reachable session is the current one again, without a new entry.
    expect([joinStateKind(), reachableSession()]).toEqual(['inside', currentSession()]);
  });

  test.each([0, 20_000])(
    'the user counts as banned if their nickname was banned %i ms earlier',
    async (late) => {
      server.answers.PRESENCE_GET = () => null;
      server.push('ROOM_MOD_EVENT', { action: 'ban', targetNickname: 'Nour' });
      // Even after 20 seconds the ban is remembered, because no member list has shown in the
      // meantime that the user is still there. The refusals then complete the picture.
      await device.clock.advance(late);
      server.answers.PRESENCE_GET = refuse;
      server.push(...refuse());
      await device.clock.advance(5000);
      expect(joinStateKind()).toBe('out');
      expect(roomTexts()).toContain('You were banned from the room');
    },
  );

  test.each([
    ['the user', () => listWithoutUser, 'out'],
    ['another person with the same name', () => ROOM_STATE, 'inside'],
  ])(
    'after a ban by nickname, the next member list shows whether %s was the one banned',
    async (_, list, left) => {
      // If the list lacks Nour, the ban was meant for the user. If Nour is still in it, somebody
      // else with that nickname was banned and the stay continues.
      server.answers.PRESENCE_GET = () => ['PRESENCE_STATE', list()];
      server.push('ROOM_MOD_EVENT', { action: 'ban', targetNickname: 'Nour' });
      await device.clock.advance(10_000);
      expect(joinStateKind()).toBe(left);
    },
  );
});

test('ignores messages for other rooms and repeated events', async () => {
  await after(0, enter());
  const expired = { type: 'mic_expired', nameId: 6, nickname: 'Sara', ts: 1 };
  server.push('ROOM_EVENT', { ...expired, roomNo: '8' });
  server.push('ROOM_EVENT', { ...expired, eventId: 'a' });
  // The pause checks that a repeated event is recognized even if it doesn't directly follow the
  // first one.
  await device.clock.advance(2000);
  server.push('ROOM_EVENT', { ...expired, eventId: 'a' });
  await device.clock.advance(0);
  expect(roomTexts()).toEqual(['Microphone time ended for Sara']);
});
