/*
 * Checks how room settings from the server end up in the shared `model`, and which value wins when
 * messages and replies disagree. The tables call `applyRoomSettings`, the reader and the writer
 * directly on a freshly reset room. The asynchronous tests connect a `TestRoom`, whose fake server
 * and clock control when a reply arrives relative to other events. Those tests cover two separate
 * protections: values that changed while a request was under way, and recent changes that a reply
 * may not contain yet.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { model } from '../../model/model';
import type { RoomSettings } from '../../model/room_settings';
import type { RoomState } from '../../model/room_state';
import { Envelope } from '../../remote/envelope';
import type { JsonObject } from '../../text/lenient_json';
import { leaveMic } from '../mic/mic_requests';
import { setRoomVoiceFactory } from '../mic/room_voice';
import { FakeVoice } from '../mic/testing';
import { currentSession } from '../room_session';
import { addMember, TestRoom } from '../testing';
import { applyRoomSettings, refreshRoomSettings } from './room_settings';
import { readRoomSettings } from './settings_reader';
import { decodeTextSettings, encodeSettings } from './settings_writer';

// The color is a field of `model`, not of `model.room`, so it gets a known start value of its own.
// The style table further down expects this value where a style sets no new color.
beforeEach(() => {
  model.resetRoom();
  model.roomColor = '#000000';
});

type Told = Omit<Partial<RoomState>, 'settings'> & { settings?: Partial<RoomSettings> };

// Choices are sent as an index: `tkchk` 4 is the last of five talk policies, `fourSeats`, which
// also forces four seats and no approval. An index of 7 is out of range, so the policy from before
// stays, whatever it was. In the row with `titel_2`, the digit and the color are rejected as
// welcome texts, so the search goes on to `legacy_style_text`. The empty `sml_5` is unusable and
// keeps the earlier value of the fifth group, while `sml_2` changes just the second.
test.each<[before: Told, settings: object, after: Told]>([
  [
    {},
    { tkchk: '4' },
    { settings: { talkPolicy: 'fourSeats' }, seatCount: 4, micApprovalRequired: false },
  ],
  [{}, { talk_setting: '7' }, { settings: { talkPolicy: 'everybody' } }],
  [
    { settings: { talkPolicy: 'admins' } },
    { talk_setting: '7' },
    { settings: { talkPolicy: 'admins' } },
  ],
  [{}, { talk_setting: 3 }, { settings: { talkPolicy: 'nobody' } }],
  [{ settings: { nameAr: 'أ' } }, { name_ar: 'NULL' }, { settings: { nameAr: 'أ' } }],
  [{}, { name_ar: ' ', legacy: { override: { name_ar: 'ب' } } }, { settings: { nameAr: 'ب' } }],
  [
    {},
    { titel_2: '2', title_2: '#AABBCC', legacy_style_text: 'Hi' },
    { settings: { welcomeText: 'Hi' } },
  ],
  [
    { settings: { smilesAllowed: false, warningsBlocked: true } },
    { sml_2: '0', sml_5: '', private_set: 1, room_look_set: '2', talk_1: '30' },
    {
      settings: {
        smilesAllowed: false,
        warningsBlocked: true,
        smileGroupsAllowed: [true, false, true, true, true],
        privatePolicy: 'members',
        lock: 'door',
        guestTalkSeconds: 30,
      },
    },
  ],
  [{ seatCount: 2 }, { micSlots: '-1' }, { seatCount: 2 }],
  [{}, { approvalRequired: 'yes' }, { micApprovalRequired: false }],
  [{}, { approvalRequired: '' }, { micApprovalRequired: true }],
])(
  'applies settings from the server to the room: %j with the settings %j becomes %j',
  (before, settings, after) => {
    const { room } = model;
    // `settings` is merged separately, since `Object.assign` copies only the top level and would
    // replace the whole settings object with the few fields of the row.
    Object.assign(room, before, { settings: { ...room.settings, ...before.settings } });
    applyRoomSettings({ ...settings });
    expect(room).toMatchObject(after);
  },
);

// `style_mob` and `style_room` are both read into the one field `color`, so the writer has to send
// that color under both keys for the two rows to pass.
test.each([
  ['talk_setting', '4'],
  ['talk_3', '90'],
  ['cam_set1', '3'],
  ['cam_set2', '1'],
  ['sml_allow', '0'],
  ['private_set', '2'],
  ['alertset', '1'],
  ['master_add', '1'],
  ['master_set', '1'],
  ['room_look_set', '2'],
  ['style_mob', '#0f766e'],
  ['style_room', '#0f766e'],
])('a setting from the server is sent back unchanged: %s with the value %s', (key, value) => {
  const { settings } = model.room;
  const read = readRoomSettings({ [key]: value }, settings);
  expect(encodeSettings(read)).toHaveProperty(key, value);
});

/**
 * A text that differs from both `Hi` and the empty string, so that a message that says nothing
 * about the welcome text can be told apart from one that clears it.
 */
const KNOWN = 'As known before';

// The third column is needed only where staff edit a different text than the one shown: the shown
// text prefers the outer object, the editable one the innermost, hence `Saved`. An empty `titel_2`
// or `title_2` clears the text, but not if another welcome field holds a value such as a color,
// because then the real text is unknown. An empty `legacy_style_text` alone clears nothing.
test.each<[settings: JsonObject, shown: string, edited?: string]>([
  [{ titel_2: '', title_2: 'Hi' }, 'Hi'],
  [{ titel_2: '', welcome: 'Hi' }, 'Hi'],
  [{ titel_2: '', legacy: { override: { legacy_style_text: 'Hi' } } }, 'Hi'],
  [{ titel_2: 'Hi', legacy: { titel_2: '2', legacy_style_text: 'Old' } }, 'Hi'],
  [{ titel_2: 'Hi', legacy: { override: { titel_2: 'Saved' } } }, 'Hi', 'Saved'],
  [{ titel_2: '', title_2: '#AABBCC' }, KNOWN],
  [{ titel_2: null, legacy_style_text: '' }, KNOWN],
  [{ titel_2: 'null' }, KNOWN],
  [{ titel_2: '', title_2: null, legacy_style_text: '' }, ''],
  [{ legacy: { title_2: '' } }, ''],
])("after the settings %j, the room's welcome message is %j", (settings, shown, edited = shown) => {
  applyRoomSettings({ titel_2: KNOWN });
  applyRoomSettings(settings);
  const { room } = model;
  expect([room.settings.welcomeText, room.editableSettings.welcomeText]).toEqual([shown, edited]);
});

test('a room has the same name as in the directory', () => {
  // The percent code is nested: `%2526` becomes `%26` and then `&`. A plus between words stands
  // for a space, but the one at the end of `18+` has to survive.
  const told = { name_ar: 'شاي+وقهوة', name_en: 'R%2526B 18+' };
  expect(readRoomSettings(told, model.room.settings)).toMatchObject({
    nameAr: 'شاي وقهوة',
    nameEn: 'R&B 18+',
  });
});

// The style `1` stands for the legacy gray. `x` is no color, so the next key is tried. The lighter
// color adds 17 to each channel: AF (175) becomes C0 (192), while F0 (240) would exceed 255 and
// ends at FF.
test.each([
  [{ style_room: '1' }, '#AFAFAF', '#C0C0C0'],
  [{ style_mob: 'x', color_1: 'f0f0f0' }, '#F0F0F0', '#FFFFFF'],
  [{ color_1: '#AABBCCDD' }, '#000000', undefined],
])(
  'the style %j results in the room color %s and the lighter color %s',
  (settings, color, lighter) => {
    applyRoomSettings(settings);
    expect(model.roomColor).toBe(color);
    if (lighter) expect(model.lighterRoomColor).toBe(lighter);
  },
);

/** Requests the settings. The reply with `data` arrives only after `happen` has run. */
async function answerLate(room: TestRoom, data: JsonObject, happen: () => Promise<unknown>) {
  const refreshed = refreshRoomSettings();
  // Lets `requestAndApply` get past its `await null` and record the state. Otherwise, whatever
  // `happen` changes would already be part of the recorded state and wouldn't count as newer than
  // the request.
  await room.device.clock.advance(0);
  await happen();
  // The reply must carry the `rid` of the newest settings request, since that is the one
  // `refreshed` waits for.
  const { rid } = room.server.requests.findLast(({ op }) => op === 'ROOM_SETTINGS_GET')!;
  room.server.send(new Envelope('ROOM_SETTINGS_STATE', { rid, data }));
  expect(await refreshed).toMatchObject({ status: 'done' });
  await room.device.clock.advance(0);
}

// Each field is compared on its own: the lock, seats and color changed after the request and are
// kept, while `talk_1` occurs only in the reply and is still applied.
test('a reply does not overwrite settings that were received after its request was sent', async () => {
  const room = new TestRoom();
  await room.connect();
  const old = { room_look_set: '0', talk_1: '30', micSlots: 2, style_mob: '#E53935' };
  await answerLate(room, { room: old }, () =>
    room.receive('ROOM_STATE', {
      room: { room_look_set: '2', micSlots: 6, style_mob: '#3949AB' },
    }),
  );
  expect(model.room).toMatchObject({
    settings: { lock: 'door', guestTalkSeconds: 30 },
    editableSettings: { lock: 'door' },
    seatCount: 6,
  });
  // The reply briefly sets its own color. The final `applyRoomSettings({})` derives the room color
  // again from the restored settings.
  expect(model.roomColor).toBe('#3949AB');
});

test('for some seconds after a settings change, replies are ignored, since they may be outdated', async () => {
  const room = new TestRoom();
  await room.connect();
  const lock = (digit: number) => ({ room: { room_look_set: digit } });
  room.server.answers.ROOM_SETTINGS_GET = () => ['ROOM_SETTINGS_STATE', lock(0)];
  await room.receive('ROOM_SETTINGS_UPDATED', lock(1));
  // The reply says `open`, but the recorded change is applied again on top of it. As a change was
  // recent when the request was sent, a second request follows after `SERVER_LAG_MS`, and its
  // value counts.
  await refreshRoomSettings();
  expect(model.room.settings.lock).toBe('closed');
  // The change is no longer recent, so the server's value applies.
  await room.device.clock.advance(9000);
  expect(model.room.settings.lock).toBe('open');

  await room.receive('ROOM_SETTINGS_UPDATED', lock(1));
  // No request is waiting for this message, so it is recorded as a change too. Recorded changes
  // are applied in order, which is why `door` wins over `closed` below.
  await room.receive('ROOM_SETTINGS_STATE', lock(2));
  expect(model.room.settings.lock).toBe('door');
  // Right after a change, the server may still reply with the old value.
  await refreshRoomSettings();
  expect(model.room.settings.lock).toBe('door');
  await room.device.clock.advance(9000);
  expect(model.room.settings.lock).toBe('open');
});

// Neither protection helps here: the change came before the request, and it is no longer recent
// when the reply arrives. What repairs the lock is the second request, which is decided on before
// the first one is sent.
test('a very late reply with old settings does not undo a change permanently', async () => {
  const room = new TestRoom();
  await room.connect();
  const lock = (digit: number) => ({ room: { room_look_set: digit } });
  await room.receive('ROOM_SETTINGS_UPDATED', lock(1));
  await answerLate(room, lock(0), () => room.device.clock.advance(9000));
  room.server.answers.ROOM_SETTINGS_GET = () => ['ROOM_SETTINGS_STATE', lock(1)];
  await room.device.clock.advance(9000);
  expect(model.room.settings.lock).toBe('closed');
});

test('a settings reply that arrives after the timeout does not undo a newer change', async () => {
  const room = new TestRoom();
  await room.connect();
  room.server.answers.ROOM_SETTINGS_GET = () => null;
  const asked = refreshRoomSettings();
  await room.device.clock.advance(12_000);
  expect(await asked).toEqual({ status: 'unanswered' });
  await room.receive('ROOM_SETTINGS_UPDATED', { room: { room_look_set: '1' } });
  const { rid } = room.server.requests.findLast(({ op }) => op === 'ROOM_SETTINGS_GET')!;
  const data = { room: { room_look_set: '0', talk_1: '30' } };
  // The request has already ended, so this reply goes through the ordinary message handler. It has
  // to be treated as a reply there, with the recent change applied on top; as an unrequested
  // message it would open the lock. `talk_1` shows that the rest of it is still used.
  room.server.send(new Envelope('ROOM_SETTINGS_STATE', { rid, data }));
  await room.device.clock.advance(0);
  expect(model.room.settings).toMatchObject({ lock: 'closed', guestTalkSeconds: 30 });
});

test('the reply to a settings request overrides the message that triggered the request', async () => {
  const room = new TestRoom();
  await room.connect();
  currentSession()!.joinedRoomNumber = '';
  room.server.answers.ROOM_SETTINGS_GET = () => [
    'ROOM_SETTINGS_STATE',
    { room: { room_look_set: '2' }, selfAuthority: { rank: 8 } },
  ];
  const before = { room: { room_look_set: '1' }, selfAuthority: { rank: 2 } };
  // The settings request starts while this message is still being applied. If the state were
  // recorded at once, the lock and rank from this message would look newer than the reply and
  // override it.
  await room.receive('ROOM_STATE', { roomNo: '7', ...before });
  expect([model.room.settings.lock, model.room.ownRank]).toEqual(['door', 8]);
});

describe('late replies about the speakers', () => {
  const NOUR = { nameId: 5, nickname: 'Nour' };
  const silent = { holders: [], queue: [] };
  const speaking = { holders: [NOUR], queue: [] };
  let room: TestRoom;
  let voice: FakeVoice;

  beforeEach(async () => {
    // The factory keeps the voice it creates, so the test can see whether the microphone is
    // capturing.
    setRoomVoiceFactory(() => {
      voice = new FakeVoice();
      return voice;
    });
    room = new TestRoom();
    await room.connect();
    addMember(5, 'Nour');
  });

  // The events are functions because `room` is assigned only in `beforeEach`, after this table has
  // been built. In the first three rows the list of speakers is replaced while the request is
  // under way, so the mic part of the reply is dropped. The last row makes sure that late replies
  // aren't simply ignored altogether.
  test.each<
    [string, before: JsonObject, answer: JsonObject, happen: () => Promise<unknown>, after: boolean]
  >([
    [
      'a late reply does not take the mic from a user who was given it in the meantime',
      silent,
      silent,
      () => room.receive('MIC_STATE', speaking),
      true,
    ],
    [
      'a late reply does not reopen the microphone if the server has ended the turn in the meantime',
      speaking,
      speaking,
      () => room.receive('MIC_STATE', silent),
      false,
    ],
    [
      'a late reply does not reopen the microphone if the user has given the mic back in the meantime',
      speaking,
      speaking,
      () => leaveMic('7'),
      false,
    ],
    [
      'a late reply is applied if nothing has changed in the meantime',
      silent,
      speaking,
      async () => {},
      true,
    ],
  ])('%s', async (_, before, mic, happen, isSpeaking) => {
    await room.receive('MIC_STATE', before);
    room.server.answers.MIC_LEAVE = () => ['MIC_LEAVE_OK'];
    await answerLate(room, { mic }, happen);
    await room.device.clock.advance(10_000);
    expect(voice.capturing).toBe(isSpeaking);
  });
});

test('a late reply does not undo a rank that the user has received in the meantime', async () => {
  const room = new TestRoom();
  await room.connect();
  const rank = (rank: number) => ({ selfAuthority: { rank, sla7yat: '1' } });
  await answerLate(room, rank(2), () => room.receive('ROOM_AUTHORITY', rank(8)));
  expect(model.room.ownRank).toBe(8);
  // Nothing changes during this request, so the lower rank applies: what counts is the order of
  // events, not which rank is higher.
  await answerLate(room, rank(2), async () => {});
  expect(model.room.ownRank).toBe(2);
});

// The earlier text decides how the typed one is sent. If it had tags, the typed tags stay and a
// line break becomes `<br>`. Without an earlier text, or if it had only line breaks, the tags are
// escaped and a line break becomes `↕↕↕`.
test('an HTML welcome message keeps its tags when a word is edited', () => {
  const told = { welcomeText: '<b>Welcome</b> to us' };
  const typed = { welcomeText: '<b>Welcome</b>\nto all' };
  expect(encodeSettings(typed, told)).toMatchObject({ titel_2: '<b>Welcome</b><br>to all' });
  const asText = { titel_2: '&lt;b&gt;Welcome&lt;/b&gt;↕↕↕to all' };
  expect(encodeSettings(typed)).toMatchObject(asText);
  // Line breaks alone don't make the text HTML.
  expect(encodeSettings(typed, { welcomeText: 'Welcome<br>to<br />us' })).toMatchObject(asText);
  expect(decodeTextSettings({ welcomeText: 'Welcome<br>to<br />us' })).toEqual({
    welcomeText: 'Welcome\nto\nus',
  });
});
