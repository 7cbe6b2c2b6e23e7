/*
 * Runs ManagedRoom and the lists built on it against a fake platform whose HTTP handler plays the
 * server. GET requests are answered from `record`; other requests are logged in `sent` and
 * answered by `replyToChange`. The handler looks these variables up at each request, so a test
 * steers the server by reassigning them, even between two steps. The tests then check what the
 * lists show, the outcome of a change, or the path and body that were sent.
 */
import { beforeEach, expect, test } from 'vitest';
import { account } from '../../account/account';
import { en } from '../../i18n/en';
import { type FakePlatform, fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { type HttpReply, NetworkFailure } from '../../platform/network';
import { setPlatform } from '../../platform/platform';
import type { Outcome } from '../../remote/outcome';
import { staffLabel } from '../administration/admins/admin';
import { banLabel } from '../administration/bans/ban';
import { EntryList, type EntrySource } from '../administration/paged_list/entry_list';
import {
  managedBans,
  managedEntryLog,
  managedMembers,
  managedReports,
  managedStaff,
  moderate,
  type PresentMember,
} from './managed_lists';
import { ManagedRoom } from './managed_room';

let room: ManagedRoom;
let device: FakePlatform;
/**
 * Path and parsed body of each change request, in the order they arrived.
 */
let sent: unknown[];
let record: object;
/**
 * Counts the GET requests apart from those for /me.
 */
let readCount: number;
/**
 * Called once the request is in `sent`, so it can look at `sent.length`. It may also replace
 * `record`, to imitate a change that took effect although its reply is an error.
 */
let replyToChange: () => HttpReply;

beforeEach(async () => {
  device = fakePlatform();
  setPlatform(device);
  sent = [];
  replyToChange = () => reply({ ok: true });
  record = {};
  device.network.onHttp = ({ method, url, body }) => {
    // Requests for the account get a fixed reply and don't count as reads.
    if (url.endsWith('/me')) return reply({ ok: true, data: { id: 1 } });
    if (method === 'GET') {
      readCount += 1;
      return reply({ ok: true, data: record });
    }
    // Logged before the reply is made. The base address is cut off, but the rest of the path keeps
    // its encoding.
    sent.push([url.replace('https://api.test/v1/cp', ''), JSON.parse(String(body))]);
    return replyToChange();
  };
  await account.signIn('T1');
  // The slash in the id shows whether paths are encoded: it has to arrive as /rooms/x%2F1.
  room = new ManagedRoom({ id: 'x/1', number: '1', title: 'Room' });
  await room.refresh();
  // The refresh above has already been counted, so the count starts again for the test itself.
  readCount = 0;
});

/** Changes the data on the server and reloads it. */
async function serveRecord(newRecord: object): Promise<void> {
  record = newRecord;
  await room.refresh();
}

test("requests contain a person's data exactly as the server sent it", async () => {
  // The blank name makes the list fall back to the address, shown in readable form. The request
  // must still carry `name` and `ip` as they stand here.
  const row = { id: 7, scope: 'band_ip', name: ' ', ip: '31302e302e302e31', device: null };
  // ManagedRoom.rows keeps only JSON objects, so the text is dropped.
  await serveRecord({ serverBans: [row, 'no ban'] });
  const bans = managedBans(room);
  const read = await bans.read(0);
  const [ban] = 'entries' in read ? read.entries : [];
  expect(ban).toMatchObject({ shownName: '10.0.0.1', isAtServer: true });
  await bans.lift(ban!);
  // `cpu` was missing from the row and is sent as null.
  expect(sent).toEqual([['/rooms/x%2F1/bans/unban', { ...row, cpu: null }]]);
});

test("shows the server's description of a ban or report, unless it is only a code", async () => {
  await serveRecord({
    adminLogs: ['حظر IP', 'حظر الجهاز', '10'].map((action) => ({ action })),
    bans: ['this room', 'BLOCK_IP'].map((scope) => ({ scope })),
  });
  const [reports, bans] = await Promise.all([
    managedReports(room).read(0),
    managedBans(room).read(0),
  ]);
  // The first two actions are descriptions and stay as they are. The third, "10", is only a code
  // and is replaced by the app's own words, as is the scope BLOCK_IP below.
  const labels = ['حظر IP', 'حظر الجهاز', 'Ban user'].map((label) => ({ label }));
  expect(reports).toMatchObject({ entries: labels });
  expect('entries' in bans && bans.entries.map(banLabel)).toEqual(['this room', 'IP ban']);
});

// An `outDate` of "0" means that the person is still inside, while "12:30" means that they have
// left. `type` serves as the rank only if `rank` is missing: the second visit has both, and gets 2
// instead of 9. Hidden details don't make a visit protected.
test.each([
  [
    { open: false, outDate: '0', type: 9 },
    { isInside: true, rank: 9 },
  ],
  [
    { open: false, outDate: '12:30', rank: 2, type: 9 },
    { isInside: false, rank: 2 },
  ],
  [{ country: 'hidden', ipMasked: 'hidden' }, { isProtected: false }],
])('parses the visit %j as %j, and allows a ban', async (visit, expected) => {
  await serveRecord({ logs: [visit] });
  const log = managedEntryLog(room);
  const read = await log.read(0);
  expect(read).toMatchObject({ entries: [expected] });
  // The server may know more about the device than it sends.
  expect('entries' in read && log.canBan(read.entries[0]!, 'device')).toBe(true);
});

test('changing the account of a master of rank 5 preserves the rank and the exact spelling of the name', async () => {
  // The two spaces in the name and the rank sent as text are deliberate: the request must repeat
  // both spaces, but carry the rank as the number 5.
  await serveRecord({ admins: [{ id: 3, name: 'Zed  Two', type: '5', perms: '11' }] });
  const staff = managedStaff(room);
  const read = await staff.read(0);
  const [admin] = 'entries' in read ? read.entries : [];
  expect(staffLabel(admin!.rank)).toBe('Master 5');
  // `writtenName` has the spelling that the server used, so it replaces `name` in the change.
  const { writtenName: name } = admin!;
  await staff.change({ ...admin!, name, action: 'update', password: '', rights: '11' }, admin);
  const change = { id: 3, name: 'Zed  Two', type: 5 };
  expect(sent).toMatchObject([['/rooms/x%2F1/admins/manage', change]]);
});

test('shows an account without a name, and can delete it', async () => {
  await serveRecord({ admins: [{ id: 3, name: ' ' }] });
  const staff = managedStaff(room);
  const read = await staff.read(0);
  const [admin] = 'entries' in read ? read.entries : [];
  await staff.change({ ...admin!, action: 'delete', password: '', rights: '' }, admin);
  // The exact comparison also shows that the empty password and rights are left out when deleting.
  expect(sent).toEqual([['/rooms/x%2F1/admins/manage', { action: 'delete', id: 3, name: ' ' }]]);
});

/** Loads the list, and returns a function that changes its first entry. */
async function openFirst<Entry>(
  source: EntrySource<Entry>,
  change: (now: Entry) => Promise<Outcome>,
): Promise<() => Promise<Outcome>> {
  const list = new EntryList<Entry>(source);
  await list.refresh();
  const [entry] = list.entries;
  // `entry` stays the one that was loaded first, however late the function runs. The list has to
  // find the same person in its newer data and passes that entry to `change` as `now`.
  return () => list.change(entry!, change);
}

const ACCOUNT = { action: 'update', password: '', rights: '' } as const;
/**
 * The keys are also the record's keys for the rows, so one key selects both the data and the
 * action.
 */
const changeFirst = {
  admins() {
    const staff = managedStaff(room);
    return openFirst(staff, (now) => staff.change({ ...now, ...ACCOUNT }, now));
  },
  bans() {
    const bans = managedBans(room);
    // `lift` is passed without its object, so it must work without `this`.
    return openFirst(bans, bans.lift);
  },
  async online() {
    // `moderate` takes the list itself, so this case can't use openFirst.
    const list = new EntryList<PresentMember>(managedMembers(room));
    await list.refresh();
    const [member] = list.entries;
    return () => moderate(room, list, member!, 'kick');
  },
};

// The columns are the person at selection, somebody else who has taken over their id, and the same
// person under a new id. The admin's name also changes from "Ali" to "ali", which still has to
// match.
test.each([
  ['admins', { id: 1, name: 'Ali' }, { id: 1, name: 'Sara' }, { id: 2, name: 'ali' }],
  ['bans', { id: 1, ip: '10.0.0.8' }, { id: 1, ip: '10.0.0.9' }, { id: 2, ip: '10.0.0.8' }],
  [
    'online',
    { nameId: 1, nickname: 'Ali' },
    { nameId: 1, nickname: 'Sara' },
    { nameId: 2, nickname: 'Ali' },
  ],
] as const)(
  'a change in "%s" affects the selected person, even if their id has changed',
  async (key, before, other, now) => {
    await serveRecord({ [key]: [before] });
    const change = await changeFirst[key]();
    // Only the server's data changes here; the test doesn't refresh the list itself.
    record = { [key]: [other] };
    await device.clock.advance(20_000);
    // The id 1 still exists but belongs to somebody else, so nothing may be sent.
    expect(await change()).toMatchObject({ reason: en.entry_gone });
    expect(sent).toEqual([]);
    // Now the person is back with id 2, and the request must carry this id instead of the selected
    // 1.
    record = { [key]: [other, now] };
    await device.clock.advance(20_000);
    expect(await change()).toMatchObject({ status: 'done' });
    expect(sent).toMatchObject([[expect.anything(), now]]);
  },
);

/**
 * The tests below also use the next two numbers, as ids of other entries or of the same person
 * later on.
 */
const GUEST = 1_900_000_007;
test.each([
  [
    'admins',
    [
      { id: 2, name: 'Huda' },
      { id: 1, name: 'Huda' },
    ],
    { id: 2, name: 'Huda' },
  ],
  [
    'online',
    [
      { nameId: GUEST, nickname: 'Ali' },
      { nameId: 51, nickname: 'Ali' },
    ],
    { nameId: GUEST + 2, nickname: 'Ali' },
  ],
] as const)(
  'a change in "%s" affects the selected person, even if somebody else has the same name',
  async (key, [opened, namesake], now) => {
    await serveRecord({ [key]: [opened, namesake] });
    const change = await changeFirst[key]();
    // The namesake now comes first, so taking the first entry with that name would hit the wrong
    // person. The admin is still known by id 2. The present person's id has changed, but the
    // namesake has kept 51, which leaves only the new id.
    record = { [key]: [namesake, now] };
    await change();
    expect(sent).toMatchObject([[expect.anything(), now]]);
  },
);

test("somebody who has left isn't mistaken for another person with the same name", async () => {
  const [opened, namesake] = [GUEST, GUEST + 1].map((nameId) => ({ nameId, nickname: 'Ali' }));
  await serveRecord({ online: [opened, namesake] });
  const kick = await changeFirst.online();
  // The remaining Ali was already listed beside the selected one under this same id, so he can't
  // be the selected person with a new id.
  record = { online: [namesake] };
  expect(await kick()).toMatchObject({ reason: en.entry_gone });
  expect(sent).toEqual([]);
});

test('a report shows people with their picture and rank in the room, or on their last visit', async () => {
  await serveRecord({
    online: [
      { nickname: 'Huda', rank: 4, color_tp: '2' },
      { nickname: '<b>Ali</b>', nameId: 2_000_000_000 },
    ],
    logs: [
      { name: 'huda', type: 1 },
      { name: 'Ali', type: 3, usicon: 'us7', imageUrl: 'uploads%2Fali.jpg', country: 'Syria' },
      { name: 'Ali', type: 0 },
    ],
  });
  const { lookOf } = managedReports(room);
  // Letter case doesn't matter, and the entry of somebody present wins over a visit: rank 4, not
  // 1.
  expect(lookOf?.('HUDA')).toMatchObject({ rank: 4, nameColorType: '2', avatarIcon: '' });
  // Ali's look comes from the first of his two visits in the list, and the encoded slash in his
  // picture's path is decoded.
  expect(lookOf?.('Ali')).toMatchObject({
    rank: 3,
    avatarIcon: 'us7',
    avatarUrl: 'uploads/ali.jpg',
    country: 'Syria',
  });
  expect(lookOf?.('')).toBeUndefined();
});

// A code is recognised in lower case and with a number at its end. In the last case `ok` is a text
// instead of true, which counts as a refusal without a code and gives the general message.
test.each([
  [() => reply({ ok: false, error: 'BAN_NOT_FOUND' }), 'The ban no longer exists.'],
  [() => reply({ ok: false, error: 'ban_not_found_17' }), 'The ban no longer exists.'],
  [() => reply({ ok: 'true' }), 'The action failed'],
])(
  "shows the message for the server's error code, or a general one if it is unknown",
  async (answer, text) => {
    replyToChange = answer;
    const outcome = await room.send('postJson', '/bans/unban', {});
    expect(outcome).toMatchObject({ status: 'refused', reason: expect.stringContaining(text) });
  },
);

test('reloads the data if the reply to a change was lost, because the change may have been made', async () => {
  replyToChange = () => {
    throw new NetworkFailure('reset', '');
  };
  // Set before the change is sent, so the row can reach the room only through the reload.
  record = { online: [{ nickname: 'Ali' }] };
  expect(await room.send('postJson', '/moderate', {})).toEqual({ status: 'unanswered' });
  // Without `isDone`, `send` returns before the reload has finished, so the test has to wait for
  // it.
  await room.whenReloaded();
  expect(room.rows('online')).toHaveLength(1);
});

test('keeps the known data after a failed refresh, and says why it failed', async () => {
  await serveRecord({ online: [{ nickname: 'Ali' }] });
  // An array isn't a JSON object, so the reply is rejected although its `ok` is true.
  record = [];
  expect(await room.refresh()).toBe(false);
  expect([room.failure, room.rows('online').length]).toEqual([expect.stringMatching(/./), 1]);
});

test('a saved change stays visible while the server still sends the old data', async () => {
  record = { room: { masterCodeSet: false } };
  const facts = (before: object) => ({ ...before, masterCodeSet: true });
  await room.send('patchJson', '/master', {}, { facts });
  // The server still answers false here, but the value written by `send` must win for the time
  // being.
  await room.refresh();
  expect(room.facts).toEqual({ masterCodeSet: true });
  // After ten seconds without confirmation, the server's value is believed again.
  await device.clock.advance(10_000);
  expect(room.facts).toEqual({ masterCodeSet: false });

  readCount = 0;
  await room.send('patchJson', '/master', {}, { facts });
  record = { room: { masterCodeSet: true } };
  await device.clock.advance(60_000);
  // The first read already confirms the change, so no more may follow during the minute.
  expect(readCount).toBe(1);
});

test('a setting that the server leaves out keeps its last known value', async () => {
  await serveRecord({
    room: { settings: { talk_setting: '2', titel_2: 'Hello', alertset: null } },
  });
  // Null counts as left out, so "2" stays. An empty text is a real value for the welcome message
  // and replaces "Hello". `alertset` is missing altogether and keeps its known null.
  await serveRecord({ room: { settings: { talk_setting: null, titel_2: '' } } });
  expect(room.facts.settings).toEqual({ talk_setting: '2', titel_2: '', alertset: null });
});

test('if the reply to a ban is lost, the ban only counts as successful if that person has a new ban', async () => {
  await serveRecord({ logs: [{ name: 'Noisy' }] });
  const log = managedEntryLog(room);
  const read = await log.read(0);
  const [visit] = 'entries' in read ? read.entries : [];
  replyToChange = () => {
    // Each request adds one ban to the known ones: the first for somebody else, the second for the
    // right person. Both replies are lost, so only the reloaded bans can tell the difference.
    record = { bans: [...room.rows('bans'), { name: sent.length === 1 ? 'Rude' : 'Noisy' }] };
    return reply('', 502);
  };
  expect(await log.ban(visit!, 'device')).toEqual({ status: 'unanswered' });
  expect(await log.ban(visit!, 'device')).toMatchObject({ status: 'done' });
});

test.each([
  ['unanswered', () => reply('', 502)],
  ['refused', () => reply({ ok: false, error: 'USER_NOT_FOUND' }, 404)],
] as const)(
  "if a request to ban a user is %s, the user's leaving doesn't count as a successful ban",
  async (status, answer) => {
    await serveRecord({ online: [{ nameId: 1, nickname: 'Noisy' }] });
    const list = new EntryList<PresentMember>(managedMembers(room));
    await list.refresh();
    replyToChange = () => {
      // The person is gone from the reloaded record, which alone doesn't prove a ban.
      record = {};
      return answer();
    };
    expect(await moderate(room, list, list.entries[0]!, 'ban')).toMatchObject({ status });
  },
);
