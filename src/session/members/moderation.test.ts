/*
 * Plays server messages into a simulated room and checks what moderation does to the user's mic
 * and stay, the member list, the chat lines and the warnings. The user is the member Nour with id
 * 5, and Sara usually has id 8. Events go in through `room.receive`, while requests by a moderator
 * go out to the fake server, whose replies a test sets in `room.server.answers`. Each test gets a
 * new room, but the mocked warnings and the language are shared, so tests clear or restore them
 * themselves.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { en } from '../../i18n/en';
import { translations } from '../../i18n/translations';
import { INSIDE } from '../../model/join_state';
import { model } from '../../model/model';
import { personalSettings } from '../../settings/personal_settings';
import { stripIsolateMarks } from '../../text/bidi';
import { navigation } from '../../ui/navigation';
import { showWarning } from '../../ui/snack_bars';
import { muteOwnMic } from '../mic/mic_mutes';
import { setRoomVoiceFactory } from '../mic/room_voice';
import { FakeVoice } from '../mic/testing';
import { addMember, TestRoom } from '../testing';
import { lockWriting, moderate } from './moderation';

// Vitest hoists this above the imports, so the code under test also gets the mocked `showWarning`,
// whose calls the tests count.
vi.mock('../../ui/snack_bars');

let room: TestRoom;
let voice: FakeVoice;

beforeEach(async () => {
  personalSettings.reset();
  room = new TestRoom();
  // Each voice that the room creates replaces `voice`, so the assertions look at the latest one.
  setRoomVoiceFactory(() => {
    voice = new FakeVoice();
    return voice;
  });
  await room.beginStay();
  await room.connect();
  addMember(5, 'Nour');
});

// The target of `mic_pull_all_but_selected` keeps the mic, so 5 spares the user and 8 doesn't. For
// `mic_pull_all_except_me`, being either the target or the actor is enough to be spared, and
// nicknames are compared without regard to case: 'nour' is the user.
test.each([
  [{ action: 'mic_pull', targetNameId: 5 }, true],
  [{ action: 'mic_pull', targetNameId: 8 }, false],
  [{ action: 'mic_pull_all' }, true],
  [{ action: 'mic_pull_all_but_selected', targetNameId: 5 }, false],
  [{ action: 'mic_pull_all_but_selected', targetNameId: 8 }, true],
  [{ action: 'mic_pull_all_except_me', targetNameId: 5 }, false],
  [{ action: 'mic_pull_all_except_me', targetNameId: 0, actorNickname: 'nour' }, false],
  [{ action: 'mic_pull_all_except_me', targetNameId: 8, actorNickname: 'Nour' }, false],
  [{ action: 'mic_pull_all_except_me', targetNameId: 0, actorNickname: 'Ali' }, true],
])(
  "a moderator's action closes the user's microphone only if it affects the user: for %j this is %j",
  async (event, closes) => {
    // The user has to hold the mic first, or there would be nothing for the action to close.
    await room.receive('MIC_STATE', { holders: [{ nameId: 5, nickname: 'Nour' }] });
    await room.receive('ROOM_MOD_EVENT', event);
    expect(voice.capturing).toBe(!closes);
  },
);

// Only ranks 1 and 2 are reset by `admin_delete`, so Sara's 4 stays. The role 'Mod' is lowercased
// before it is compared and gives rank 1. Id 9 isn't in the room, so the line says #9. `toString`
// must not be found as an inherited property of the message table, and falls back to the action
// and the name. `$&` in a name must not act as a replacement pattern.
test.each([
  [{ action: 'mute', targetNameId: 8 }, 'Sara was muted', { textMuted: true, rank: 4 }],
  [
    { action: 'admin_delete', targetNameId: 8 },
    'Sara’s rights in this room were removed',
    { rank: 4 },
  ],
  [
    { action: 'admin_upsert', role: 'Mod', targetNameId: 8 },
    'Sara’s rights in this room were changed',
    { rank: 1 },
  ],
  [{ action: 'mute', targetNameId: 9 }, '#9 was muted', {}],
  [{ action: 'kick', targetNickname: '<b>$&' }, '&lt;b&gt;$&amp; was removed from the room', {}],
  [{ action: 'toString', targetNickname: 'Ali' }, 'toString Ali', {}],
  [{ action: 'ban' }, 'A member was banned from the room', {}],
  [{ action: 'black_ban', targetNameId: 8 }, 'Sara was permanently banned', {}],
])(
  'a moderation event updates the member and adds a line: %j adds %j',
  async (event, line, facts) => {
    const sara = addMember(8, 'Sara', { rank: 4 });
    await room.receive('ROOM_MOD_EVENT', event);
    expect(room.texts).toEqual([line]);
    // Rows with empty facts check only the line.
    expect(sara).toMatchObject(facts);
  },
);

/**
 * A mute aimed at the user; the rows below override single fields of it.
 */
const mute = { action: 'mute', targetNameId: 5 };

// No second warning comes from the moderation handler for removals, `mic_pull` and
// `camera_disable`, since the end of the stay or of the mic turn brings its own. A mute has no
// such message, so its line becomes the warning, unless the user did it, somebody else is the
// target or the chat is on screen.
test.each([
  ['/SettingScr', 'ROOM_LEAVE', { reason: 'kicked' }, 'You were removed from the room'],
  ['/SettingScr', 'ROOM_LEAVE', { reason: 'blockpc' }, 'You were banned from the room'],
  ['/SettingScr', 'ROOM_MOD_EVENT', { ...mute, action: 'ban' }, 'You were banned from the room'],
  ['/SettingScr', 'ROOM_MOD_EVENT', { ...mute, action: 'mic_pull' }, 'Mic lowered'],
  ['/SettingScr', 'ROOM_MOD_EVENT', { ...mute, action: 'camera_disable' }, undefined],
  ['/SettingScr', 'ROOM_MOD_EVENT', mute, 'Nour was muted'],
  ['/SettingScr', 'ROOM_MOD_EVENT', { ...mute, actorNickname: 'Nour' }, undefined],
  ['/SettingScr', 'ROOM_MOD_EVENT', { ...mute, targetNameId: 8 }, undefined],
  ['/SettingScr', 'ROOM_MOD_EVENT', { action: 'mic_pull_all' }, 'Mic lowered'],
  ['/SettingScr', 'MIC_STATE', { holders: [] }, 'Mic lowered'],
  ['/RoomChatScr', 'ROOM_MOD_EVENT', mute, undefined],
] as const)(
  'a speaker on the page %s sees at most one warning about the event %s %j',
  async (screen, type, data, expectedWarning) => {
    // Calls from earlier rows would otherwise be counted here.
    vi.mocked(showWarning).mockClear();
    await room.receive('MIC_STATE', { holders: [{ nameId: 5, nickname: 'Nour' }] });
    navigation.replaceAll(screen);
    await room.receive(type, data);
    // Names in the texts are wrapped in invisible direction marks, which would break the
    // comparison.
    const warnings = vi.mocked(showWarning).mock.calls.map(([text]) => stripIsolateMarks(text));
    expect(warnings).toEqual(expectedWarning ? [expectedWarning] : []);
  },
);

test('a user who is waiting for the mic is told on other screens, too, that they have lost their place', async () => {
  vi.mocked(showWarning).mockClear();
  // Sara holds the mic and the user only waits. As the handler gives no warning of its own for
  // `mic_pull`, the one counted below must come from the lost place.
  const queue = [{ nameId: 5, nickname: 'Nour' }];
  await room.receive('MIC_STATE', { holders: [{ nameId: 8, nickname: 'Sara' }], queue });
  navigation.replaceAll('/SettingScr');
  await room.receive('ROOM_MOD_EVENT', { ...mute, action: 'mic_pull' });
  expect(vi.mocked(showWarning).mock.calls).toHaveLength(1);
});

test('users who have hidden room events are still notified of actions against them', async () => {
  vi.mocked(showWarning).mockClear();
  // With the chat open, a mute normally gives no warning because its line can be read there.
  // Hidden system messages take that line away, so the warning has to appear after all.
  personalSettings.showSystemMessages = false;
  navigation.replaceAll('/RoomChatScr');
  await room.receive('ROOM_MOD_EVENT', mute);
  expect(vi.mocked(showWarning).mock.calls).toHaveLength(1);
});

test('a warning is truncated to the maximum length that moderators can enter in the app', async () => {
  // Seven characters repeated 3000 times make 21,000, far above the 600 allowed for the whole
  // line.
  const message = 'Quiet! '.repeat(3000);
  await room.receive('USER_WARNING_EVENT', { targetNameId: 5, actorNickname: 'Sara', message });
  expect(room.texts[0]).toMatch(/^.*Sara.*Quiet! Quiet!/);
  expect(room.texts[0]!.length).toBeLessThan(600);
});

test("room events are shown in the user's language, but sentences from the server unchanged", async () => {
  await translations.use('ar');
  await room.receive('ROOM_MOD_EVENT', { action: 'kick', targetNickname: 'Sara' });
  await room.receive('CHAT_MSG', { kind: 'system', text: 'Sara was removed' });
  // Some servers send a sentence about something that they have already sent as an event.
  await room.receive('CHAT_MSG', { kind: 'system', text: 'تم إخراج Sara من الغرفة' });
  // The language outlives this test, and others expect English. Lines already added keep the
  // language they were created in.
  await translations.use('en');
  // Three messages give two lines: the Arabic sentence equals the line made from the kick event
  // and isn't added again, while the English one differs from it.
  expect(room.texts).toEqual(['تم إخراج Sara من الغرفة', 'Sara was removed']);
});

test('a late message from the server does not unmute a microphone that was just muted', async () => {
  const echo = { nameId: 5, action: 'mic_self_mute', value: false };
  // The server sends the outdated unmuted state just before its reply, so the echo arrives while
  // the user's change is still under way.
  room.server.answers.ROOM_SELF_STATE = () => {
    room.server.push('ROOM_SELF_STATE_EVENT', echo);
    return ['ROOM_SELF_STATE_OK', {}];
  };
  await room.receive('MIC_STATE', { holders: [{ nameId: 5, nickname: 'Nour' }] });
  muteOwnMic(false);
  expect(voice.inputMuted).toBe(false);
  muteOwnMic(true);
  // Lets the pending requests and their echoes run before one more echo arrives.
  await room.device.clock.advance(0);
  await room.receive('ROOM_SELF_STATE_EVENT', echo);
  expect([model.room.isOwnMicMuted, voice.inputMuted]).toEqual([true, true]);
});

test('changes that members make to themselves are shown in the member list', async () => {
  const sara = addMember(8, 'Sara');
  // The value decides, not the action's name: `output_unmute` with true means muted. The text
  // 'true' counts as true, blanks around a status are trimmed, and a numeric status sets the icon
  // while the earlier text stays.
  for (const [action, value] of [
    ['mic_self_mute', true],
    ['output_unmute', true],
    ['camera_on', 'true'],
    ['state', ' away '],
    ['state', '6'],
  ]) {
    await room.receive('ROOM_SELF_STATE_EVENT', { nameId: 8, action, value });
  }
  const expected = { micSelfMuted: true, outputMuted: true, isCameraOn: true };
  const status = { statusText: 'away', statusIcon: 6 };
  expect(sara).toMatchObject({ ...expected, ...status });
  // Sara's muted sound must not silence the room for the user.
  expect(voice.outputMuted).toBe(false);
});

// The id decides: 5 is the user even under the name Sara, and 8 is not, even under the name Nour.
// A matching nickname without a usable id is not enough to end the stay.
test.each([
  [{ targetNameId: 5, targetNickname: 'Sara' }, 'out'],
  [{ targetNameId: 8, targetNickname: 'Nour' }, 'inside'],
  [{ targetNickname: 'Nour' }, 'inside'],
  [{ targetNameId: 0, targetNickname: 'Nour' }, 'inside'],
])(
  'only the target of a ban has to leave the room: after a ban of %j the user is %s',
  async (target, kind) => {
    model.room.joinState = INSIDE;
    await room.receive('ROOM_MOD_EVENT', { action: 'ban', ...target });
    expect(model.room.joinState.kind).toBe(kind);
    expect(room.server.dataOf('PRESENCE_GET')).toHaveLength(1);
  },
);

test('a ban never applies to the user while their id is unknown', async () => {
  model.room.joinState = INSIDE;
  // A missing target id is read as 0, which would equal the user's unknown id, and the nickname
  // matches as well. Neither may put the user out of the room.
  model.ownNameId = 0;
  await room.receive('ROOM_MOD_EVENT', { action: 'ban', targetNickname: 'Nour' });
  expect(model.room.joinState.kind).toBe('inside');
});

test('a warning is shown only to its target', async () => {
  // Tags are removed from the message, but a lone < is kept and escaped.
  const warning = { actor: { nickname: 'Ali' }, message: '<b>Stop</b> <3' };
  await room.receive('USER_WARNING_EVENT', { ...warning, targetNameId: 8 });
  // Nothing is left of this message without its tags, so it adds no line even though the user is
  // the target.
  await room.receive('USER_WARNING_EVENT', { ...warning, targetNameId: 5, message: '<b> </b>' });
  expect(room.texts).toEqual([]);
  await room.receive('USER_WARNING_EVENT', { ...warning, targetNameId: 5 });
  expect(room.texts).toEqual(['Warning from Ali: Stop &lt;3']);
});

test('a moderator can act on members who are in the room, and is told if the server rejects the action', async () => {
  const chosen = addMember(8, 'Sara', { countryId: 'SY' });
  const kick = { action: 'kick' } as const;
  room.server.answers.ROOM_MOD = () => ['ROOM_MOD_OK', {}];
  expect(await moderate(chosen, kick)).toMatchObject({ status: 'done' });
  expect(await moderate({ nameId: 9, nickname: 'Ali' }, kick)).toMatchObject({ status: 'refused' });
  const sara = { targetNameId: 8, targetNickname: 'Sara', targetConId: 'SY' };
  // Only one request was sent: Ali isn't in the room, so that kick was refused without asking the
  // server.
  expect(room.server.dataOf('ROOM_MOD')).toEqual([{ ...kick, roomNo: '7', ...sara }]);
  // The text for `NOT_ON_MIC` is passed along by `moderate` itself; the other code isn't in its
  // list and gets the general wording.
  for (const [code, reason] of [
    ['OWNER_PROTECTED', en.refused_owner_protected],
    ['NOT_ON_MIC', en.refused_not_on_mic],
  ]) {
    room.server.answers.ROOM_MOD = () => ['ERR', { code }];
    expect(await moderate(chosen, kick)).toMatchObject({ status: 'refused', reason });
  }
});

test('a moderation action applies to the chosen guest, even if another guest has got their id', async () => {
  const [first, second] = [1_900_000_081, 1_900_000_082];
  await room.receiveMembers([first, 'Ben'], [second, 'Cy']);
  const ben = model.room.members.find(first)!;
  room.disconnect();
  expect(await moderate(ben, { action: 'kick' })).toEqual({ status: 'notConnected' });
  await room.connect();
  room.server.answers.ROOM_MOD = () => ['ROOM_MOD_OK', {}];
  // The member list hasn't arrived yet, so the current ids are unknown.
  const kick = moderate(ben, { action: 'kick' });
  // The ids are swapped: Ben had the first and now has the second. The kick was started without
  // awaiting it, because it waits for this list before it picks the id.
  await room.receiveMembers([first, 'Cy'], [second, 'Ben']);
  expect(await kick).toMatchObject({ status: 'done' });
  expect(room.server.dataOf('ROOM_MOD')).toMatchObject([
    { targetNameId: second, targetNickname: 'Ben' },
  ]);
  // Ben is gone and his old id belongs to Cy, who must not be kicked in his place.
  await room.receiveMembers([first, 'Cy']);
  expect(await moderate(ben, { action: 'kick' })).toMatchObject({ status: 'refused' });
});

test.each(['ROOM_ADMIN_EVENT', 'ROOM_MOD_EVENT'])(
  "a moderator's request succeeds if an event confirms it, even without a reply: %s",
  async (event) => {
    const kick = moderate(addMember(8, 'Sara'), { action: 'kick' });
    const lock = lockWriting(true);
    // Both requests are sent asynchronously and wait for an event only from then on, so they have
    // to get going before the events arrive.
    await room.device.clock.advance(0);
    await room.receive('ROOM_MOD_EVENT', { action: 'kick', targetNameId: 8 });
    // Without a target the id is read as 0, which gives the key 'owner_write_lock_on 0' that
    // `lockWriting` waits for.
    await room.receive(event, { action: 'owner_write_lock_on' });
    expect(await Promise.all([kick, lock])).toMatchObject([{ status: 'done' }, { status: 'done' }]);
  },
);
