/*
 * Runs the saving and restoring of a stay against a simulated device, whose clock the tests move
 * themselves. `beforeEach` begins a stay; a typical test then changes `model.room`, advances the
 * clock so that delayed saves are written, ends the page and starts another one, which has to
 * rebuild the stay from storage. Locks decide which page may write, and `goElsewhere` plays a
 * second page by swapping `model.room`. Since `model` outlives a simulated page, several tests
 * replace or clear parts of it before they restore.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { wasInside } from '../../model/join_state';
import { UNKNOWN_LOOK } from '../../model/look';
import { NO_TURN } from '../../model/mic';
import { model } from '../../model/model';
import { DEFAULT_ROOM_SETTINGS } from '../../model/room_settings';
import { RoomState } from '../../model/room_state';
import type { StoredValue } from '../../platform/device_storage';
// biome-ignore lint/plugin: a stay consists mostly of private conversations
import { conversations } from '../chat/conversations';
// biome-ignore lint/plugin: the same
import { addPrivateMessage, peer } from '../chat/testing';
// biome-ignore lint/plugin: the tab stores whose stay it has
import { persistedTab } from '../connection/persisted_tab';
// biome-ignore lint/plugin: ignored people are stored, too
import { followIgnored, isIgnored, toggleIgnored } from '../members/ignoring';
import { openRoomScreen } from '../room_screen';
import { TestRoom } from '../testing';
import { persistedStay } from './persisted_stay';

const HOUR_MS = 3_600_000;

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.beginStay();
});

// One case below sets the login type to '3'. The tests share `model`, so that value would
// otherwise reach the next ones, where it affects which stay is found.
afterEach(() => {
  model.loginType = '1';
});

async function startAnew(change?: Parameters<TestRoom['startPage']>[0]) {
  // The 300 ms let delayed saves, such as those of drafts, reach the storage before the page ends.
  // A test that wants the page to end sooner has to call `endPage` itself.
  await room.device.clock.advance(300);
  room.endPage();
  await room.startPage(change);
}

const texts = () =>
  model.room.privateLines.rows.map((line) => `${line.conversationId} ${line.body}`);

test('restores the private conversations of a stay unchanged', async () => {
  const [sara, omar] = [peer('Sara', 8), peer('Omar', 9)];
  addPrivateMessage(sara, { body: 'one', messageId: 70 });
  conversations.open(sara);
  addPrivateMessage(omar, { body: 'two', messageId: 71 });
  addPrivateMessage(sara, { body: 'mine', clientId: 'c', delivery: { state: 'sent' } });
  // This line has to be written first and removed afterwards: it would come back if the removal
  // were not carried over to the storage.
  addPrivateMessage(sara, { body: 'gone' });
  await room.device.clock.advance(300);
  model.room.privateLines.removeWhere((line) => line.body === 'gone');
  model.room.drafts = { [model.room.openConversationId]: { text: 'half', reply: null } };
  const [rows, lines, { drafts }] = [conversations.all, texts(), model.room];

  await room.connect();
  await startAnew();
  // The peer is not notified when the conversation is only restored.
  expect(room.server.dataOf('DM_CONTROL')).toEqual([]);
  expect(conversations.all).toEqual(rows);
  expect(rows).toMatchObject([{ isUnread: false }, { isUnread: true }]);
  expect(texts()).toEqual(lines);
  expect(model.room.drafts).toEqual(drafts);
  // New lines are added to the restored ones.
  addPrivateMessage(omar, { body: 'three', messageId: 72 });
  conversations.open(peer('Ali', 10));
  await startAnew();
  // The new message has the same conversation id as 'two', which shows that the restored
  // conversation with Omar was continued and not duplicated. Together with Ali, that makes three
  // conversations.
  expect(texts().slice(0, 4)).toEqual([...lines, texts()[1]!.replace('two', 'three')]);
  expect(conversations.all).toHaveLength(3);
});

test('the sound of the room stays muted after a reload', async () => {
  model.room.soundMuted = true;
  // The setting is saved even if the page ends immediately.
  await room.device.clock.advance(0);
  room.endPage();
  await room.startPage();
  expect(model.room.soundMuted).toBe(true);
});

/** Simulates that the user continues the stay in another page on the same device for a while. */
async function goElsewhere(act: () => void, { byForce = false } = {}) {
  const { instanceLocks, clock } = room.device;
  const here = model.room;
  instanceLocks.loseAll({ byForce });
  // Lets the first page react to the loss, for example with a last save, while `model.room` is
  // still its own.
  await clock.advance(0);
  // From here on, the test acts as the other page.
  instanceLocks.heldElsewhere.clear();
  model.room = new RoomState();
  model.room.number = '7';
  await persistedStay.begin(true);
  act();
  await clock.advance(300);
  room.endPage();
  model.room = here;
}

async function signIn(id = '9') {
  const account = { id, name: 'Huda', email: '', avatarIndex: 0, token: 'token' };
  await room.device.storage.encryptedArea('auth_box').write('session', account);
}

// The second column runs after the last save and before the handover. Signing in at that point
// must not hide the stay, although it began without that account.
test.each([
  ['a moment ago', async () => {}],
  ['before the page was suspended for two days', async () => room.device.clock.spend(48 * HOUR_MS)],
  ['before the user signed in', signIn],
])(
  'a stay that was started %s can continue in another page, and later in the first page again',
  async (_when, pass) => {
    const sara = peer('Sara', 8);
    addPrivateMessage(sara, { body: 'one', messageId: 70 });
    // The other page restores everything, even a message that is still being typed.
    const drafts = { 0: { text: 'half', reply: null } };
    Object.assign(model.room, { soundMuted: true, drafts });
    await room.device.clock.advance(300);
    await pass();
    await goElsewhere(
      () => {
        expect(model.room).toMatchObject({ soundMuted: true, drafts });
        addPrivateMessage(sara, { body: 'two', messageId: 71 });
        model.room.soundMuted = false;
      },
      { byForce: true },
    );
    expect(model.room).toMatchObject({
      joinState: { reason: { why: 'elsewhere' } },
      isActivePage: false,
    });
    // The answer is false since this page no longer has the stay: its older `soundMuted: true`
    // must not replace the false that the other page has saved.
    expect(await persistedStay.flush()).toBe(false);
    await persistedStay.begin(true);
    expect(texts()).toEqual(['2000 one', '2000 two']);
    expect(model.room).toMatchObject({ soundMuted: false, drafts });
  },
);

test('a stay belongs to the account that was signed in when it began, if that is known', async () => {
  await signIn();
  await startAnew();
  expect(await persistedStay.isOwnerSignedIn()).toBe(true);
  await signIn('10');
  expect(await persistedStay.isOwnerSignedIn()).toBe(false);
  // Older versions didn't save the account.
  model.room.keptFor = '';
  // An empty `keptFor` means that the owner is unknown, so account 10 passes. Without an account
  // the answer is false, even though `keptFor` is still empty.
  expect(await persistedStay.isOwnerSignedIn()).toBe(true);
  await room.device.storage.encryptedArea('auth_box').remove('session');
  expect(await persistedStay.isOwnerSignedIn()).toBe(false);
});

test('single-player games continue in the next room where the user left off', async () => {
  model.room.ownGames = { maze: { moves: 10 }, jigsaw: { moves: 1 } };
  await room.device.clock.advance(300);
  persistedStay.release();
  // This progress is made after the release, so the stored values remain maze 10 and jigsaw 1. The
  // next stay merges them game by game: 50 wins over 10, and the missing jigsaw is filled in.
  model.room.ownGames = { maze: { moves: 50 } };
  model.resetRoom();
  model.room.number = '7';
  await room.beginStay();
  expect(model.room.ownGames).toEqual({ maze: { moves: 50 }, jigsaw: { moves: 1 } });
});

test('a page that hands over the stay saves everything once more, and then stops saving', async () => {
  model.room.drafts = { 0: { text: 'half', reply: null } };
  // No time passes after the draft is typed, so the other page can have it only from the save at
  // the handover, not from the delayed one.
  await goElsewhere(() => expect(model.room.drafts[0]?.text).toBe('half'));
  const { writes } = room.device.storage.encryptedArea('stays');
  const before = writes.length;
  addPrivateMessage(peer('Sara', 8));
  await room.device.clock.advance(2 * HOUR_MS);
  expect(writes).toHaveLength(before);
});

test('a page that was suspended does not overwrite newer data of the stay', async () => {
  const { storage, instanceLocks } = room.device;
  await room.device.clock.advance(300);
  // The state changes before the page is notified that another page has the stay.
  vi.spyOn(instanceLocks, 'awaitLossNotifications').mockImplementationOnce(async () =>
    instanceLocks.loseAll({ byForce: true }),
  );
  const before = storage.encryptedArea('stays').writes.length;
  // The message is still unsaved when `flush` starts. While waiting for loss notifications,
  // `flush` has to learn that the stay is gone, and then give up without writing.
  addPrivateMessage(peer('Sara', 8));
  expect(await persistedStay.flush()).toBe(false);
  expect(storage.encryptedArea('stays').writes).toHaveLength(before);
});

test('restores the newest stay, even if the clock was wrong when an older one was saved', async () => {
  const { clock } = room.device;
  // The first stay is saved with a clock 72 hours ahead and the second after it was set back, so
  // the latest time would pick the wrong one. Finding 'new' in conversation 2000, the first
  // number, also shows that the second stay began empty.
  clock.spend(72 * HOUR_MS);
  addPrivateMessage(peer('Omar', 9), { body: 'old' });
  await clock.advance(300);
  clock.spend(-72 * HOUR_MS);
  await startAnew();
  addPrivateMessage(peer('Sara', 8), { body: 'new' });
  await clock.advance(300);
  room.endPage();
  model.room = new RoomState();
  model.room.number = '7';
  await persistedStay.begin(true);
  expect(texts()).toEqual(['2000 new']);
});

test('finds the stay even if the nickname is written differently', async () => {
  await startAnew({ nickname: 'Abu  Ali' });
  addPrivateMessage(peer('Sara', 8));
  model.ownNickname = 'Abu Ali the 1st';
  await persistedTab.save();
  await room.device.clock.advance(300);
  room.endPage();
  model.room = new RoomState();
  // Has to come before `begin`, since the room number and `keptFor` are kept by the tab, and the
  // new `RoomState` has neither. The changed nickname alone would not lead to the stay.
  await persistedTab.restore();
  await persistedStay.begin(true);
  expect(texts()).toHaveLength(1);

  // A second tab has to find the lock by the nickname alone.
  const claimed = [...room.device.instanceLocks.heldHere.keys()];
  room.endPage();
  for (const name of claimed) room.device.instanceLocks.heldElsewhere.add(name);
  await room.startPage({ nickname: 'abu ali' });
  expect(model.room.isActivePage).toBe(false);
});

test('restores data from an older version, and fills in missing fields', async () => {
  const reply = { name: 'Nour', text: 'Hi' };
  await startAnew({ nickname: 'Abu  Ali' });
  addPrivateMessage(peer('Sara', 8), {
    messageId: 70,
    reply,
    body: 'one',
    look: { ...UNKNOWN_LOOK, tier: 3 },
  });
  model.room.settings = { ...DEFAULT_ROOM_SETTINGS, nameEn: 'Club' };
  model.room.drafts = { 0: { text: 'half', reply } };
  await room.device.clock.advance(300);
  room.endPage();
  // The older version didn't store fields that were added later.
  const { content } = room.device.storage.encryptedArea('stays');
  // Turns each record into its older shape: `reply` loses its name, the first `look` becomes a
  // `senderTier` of 3, and the nickname regains its double space. A removed field takes along the
  // comma after it, so another field has to follow; otherwise the comma before it would remain and
  // `JSON.parse` would fail.
  for (const [key, value] of content) {
    const kept = JSON.stringify(value)
      .replace(/"(avatarUrl|textColor|smileGroupsAllowed|preview)":("[^"]*"|\[[^\]]*\]),?/g, '')
      .replaceAll('"name":"Nour",', '')
      .replace(/"look":\{[^}]*\}/, '"senderTier":3')
      .replace('abu ali', 'abu  ali');
    content.set(key, JSON.parse(kept));
  }
  await room.startPage({ nickname: 'Abu  Ali' });
  const { settings, drafts, privateLines } = model.room;
  expect(settings).toEqual({ ...DEFAULT_ROOM_SETTINGS, nameEn: 'Club' });
  expect(drafts[0]).toEqual({ text: 'half', reply: { name: '', text: 'Hi' } });
  expect(privateLines.rows).toMatchObject([
    { body: 'one', textColor: '#000000', look: { ...UNKNOWN_LOOK, tier: 3 } },
  ]);
  expect(conversations.all).toMatchObject([{ peerNickname: 'Sara', avatarUrl: '' }]);
  expect(conversations.all[0]!.preview).toBeTypeOf('string');

  const tab = await room.device.storage.openForTab('room');
  for (const [entry, isInside] of [
    ['joined', true],
    ['expired', true],
    ['waiting', false],
  ] as const) {
    // The older tab record has the password under `visitor` and the standing under `place`.
    // 'expired' counts as having been inside, 'waiting' does not.
    await tab.write('place', { visitor: { roomPassword: 'jasmine' }, place: { entry } });
    await persistedTab.restore();
    expect(model.room.password).toBe('jasmine');
    expect(wasInside(model.room.joinState)).toBe(isInside);
  }
  // A user who was speaking gets the mic back, but muted.
  for (const [ownTurn, now] of [
    [
      { seat: 2, isWaiting: false, at: 1 },
      { stage: 'waiting', muted: 'at first', seat: 2, at: 1 },
    ],
    [null, NO_TURN],
  ] as const) {
    // Each row gets a fresh room, so that the turn from the first row cannot pass for the result
    // of the second, where null has to give `NO_TURN`.
    model.room = new RoomState();
    await tab.write('place', { visitor: {}, place: { ownTurn } });
    await persistedTab.restore();
    expect(model.room.ownTurn).toMatchObject(now);
  }
});

test('names that an older version stored as HTML are decoded only once', async () => {
  // Decoded once, this gives `R&amp;B`; a second pass would give `R&B`, which is a different name.
  const adorned = '<b>R&amp;amp;B</b>';
  addPrivateMessage(peer(adorned, 8), { body: 'one', writtenSender: '' });
  await room.device.clock.advance(300);
  const stays = room.device.storage.encryptedArea('stays');
  const [id = ''] = stays.keys.filter((key) => !key.includes('/'));
  room.endPage();
  // Without `areNamesRead`, the record counts as one whose names are still HTML. The first round
  // of the loop has to decode them and save the record with that mark, or the second round would
  // decode them again.
  const { areNamesRead: _, ...older } = stays.read(id) as Record<string, StoredValue>;
  await stays.write(id, older);
  for (let start = 0; start < 2; start++) {
    await room.startPage();
    expect(conversations.all).toMatchObject([{ peerNickname: 'R&amp;B' }]);
    expect(model.room.privateLines.rows).toMatchObject([
      { sender: 'R&amp;B', writtenSender: adorned },
    ]);
    await room.device.clock.advance(300);
    room.endPage();
  }
});

test('if another page has not saved a message, it is shown when the server sends it again', async () => {
  const closeScreen = openRoomScreen();
  await room.connect();
  const from = { nameId: 8, nickname: 'Sara' };
  const message = { id: 70, from, to: { nameId: 5, nickname: 'Nour' }, text: 'one' };
  await room.receive('DM_MSG', message);
  await goElsewhere(() => {
    model.room.privateLines.clear();
  });
  // The first page takes over the emptied stay. It has already received message 70, so it has to
  // forget that id, too, or the repeated message would be dropped as a duplicate.
  await persistedStay.begin(true);
  await room.connect();
  expect(texts()).toEqual([]);
  await room.receive('DM_MSG', message);
  expect(texts()).toEqual(['2000 one']);
  closeScreen();
});

test('the user ignores the same people in every room and in every tab', async () => {
  await followIgnored();
  toggleIgnored('Pest');
  await startAnew({ number: '8' });
  toggleIgnored('Pest');
  toggleIgnored('Troll');
  await startAnew();
  // The list in `model` survives the simulated pages. Once emptied, it has to be filled from
  // storage by `followIgnored`: in room 8, Pest was switched off again and Troll was added.
  model.ignoredNicknames = [];
  await followIgnored();
  expect([isIgnored('pest'), isIgnored('troll')]).toEqual([false, true]);
  room.device.storage.encryptedArea('ignored').changeElsewhere('names', []);
  expect(isIgnored('troll')).toBe(false);
});

test.each([
  ['under another name', () => startAnew({ nickname: 'Huda' })],
  [
    'for a user who has the password of the same nickname',
    () => {
      model.loginType = '3';
      return startAnew();
    },
  ],
  [
    'for another account on the same device',
    async () => {
      await signIn();
      await startAnew();
    },
  ],
  ['in another room', () => startAnew({ number: '8' })],
  [
    'after a day',
    async () => {
      await room.device.clock.advance(300);
      room.endPage();
      await room.device.clock.advance(25 * HOUR_MS);
      await room.startPage();
    },
  ],
  [
    'after the user left the room',
    async () => {
      await persistedStay.remove();
      return startAnew();
    },
  ],
  [
    'after the user left the room before they were restored',
    async () => {
      const { keptFor } = model.room;
      await room.device.clock.advance(300);
      room.endPage();
      model.room = Object.assign(new RoomState(), { number: '7', keptFor });
      // Not awaited, so the removal overtakes a restore that is still running. Neither that
      // restore nor the next page may bring the conversation back.
      void persistedStay.begin(true);
      await persistedStay.remove();
      return startAnew();
    },
  ],
])('does not restore private conversations %s', async (_when, enter) => {
  addPrivateMessage(peer('Sara', 8));
  await enter();
  expect(texts()).toEqual([]);
  expect(conversations.all).toEqual([]);
});

test('deletes the saved data of a stay when the stay ends, or after a day without the user', async () => {
  const storage = room.device.storage.encryptedArea('stays');
  addPrivateMessage(peer('Sara', 8));
  await room.device.clock.advance(300);
  expect(storage.keys.join()).not.toMatch(/sara|nour/i);
  // A write is still in progress.
  addPrivateMessage(peer('Sara', 8));
  // Neither call is awaited: the removal starts while lines are being written, and a write that
  // finishes late must not leave a key behind.
  void persistedStay.flush();
  void persistedStay.remove();
  await room.device.clock.advance(300);
  expect(storage.keys).toEqual([]);

  await startAnew();
  addPrivateMessage(peer('Sara', 8));
  // The stay isn't deleted while the user is in the room, even if nothing happens there.
  await room.device.clock.advance(30 * HOUR_MS);
  await persistedStay.removeExpired();
  expect(storage.keys).toHaveLength(2);
  room.endPage();
  await room.device.clock.advance(30 * HOUR_MS);
  // A suspended page still has the stay.
  room.device.instanceLocks.heldElsewhere.add('room of nour');
  await persistedStay.removeExpired();
  expect(storage.keys).toHaveLength(2);
  room.device.instanceLocks.heldElsewhere.clear();
  await persistedStay.removeExpired();
  expect(storage.keys).toEqual([]);
});

test('data is not lost if the storage fails temporarily', async () => {
  const storage = room.device.storage.encryptedArea('stays');
  storage.failure = new Error('no space');
  addPrivateMessage(peer('Sara', 8), { body: 'one' });
  expect(await persistedStay.flush()).toBe(false);
  storage.failure = null;
  // The failed attempt must leave the line marked as unwritten. `PersistedLines.write` sets
  // `written` only after the storage has accepted the line, so this second call writes it again.
  expect(await persistedStay.flush()).toBe(true);
  expect(storage.writes.map(({ value }) => JSON.stringify(value)).join()).toContain('"body":"one"');
});
