/*
 * Runs `MicControl` against a simulated room and checks the states, texts and requests that
 * result. A test feeds in server messages with `reportMicState`, acts through `mic`, moves the
 * simulated clock, and then reads the header, the seats, the `refusals` shown to the user or the
 * requests that were `sent`. The room, the scope and the control are rebuilt before each test,
 * while `minutes` and the personal settings carry over from one test to the next.
 */
import { makeObservable, observable } from 'mobx';
import { createElement, type ReactNode } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { en } from '../../../i18n/en';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { DEFAULT_ROOM_SETTINGS, type RoomSettings } from '../../../model/room_settings';
import { lockScreenRoom } from '../../../session/connection/lock_screen_display';
import { ownAudibility } from '../../../session/mic/audibility';
import { muteOwnMic } from '../../../session/mic/mic_mutes';
import { roomVoice, setRoomVoiceFactory } from '../../../session/mic/room_voice';
import { FakeVoice, wantMic } from '../../../session/mic/testing';
import { changeOwnMember, ownMember } from '../../../session/own_member';
import { currentSession } from '../../../session/room_session';
import { Scope } from '../../../session/scope';
import { addMember, TestRoom } from '../../../session/testing';
import { personalSettings } from '../../../settings/personal_settings';
import { stripIsolateMarks } from '../../../text/bidi';
import type { JsonObject } from '../../../text/lenient_json';
import { navigation } from '../../../ui/navigation';
import { memberRowData } from '../members/member_row_data';
import { RoomContext } from '../room_context';
import type { RoomController } from '../room_controller';
import { formatSeconds } from './countdown';
import { micHeaderDetails, micHeaderTitle } from './header_texts';
import { MicControl } from './mic_control';
import { MicStrip } from './mic_strip';

/**
 * Nour is the app's own user: a report that lists Nour changes `ownState`, while Sara and Omar are
 * other members.
 */
const NOUR = { nameId: 5, nickname: 'Nour' };
const SARA = { nameId: 6, nickname: 'Sara' };
const OMAR = { nameId: 7, nickname: 'Omar' };

// Puts the children straight into the output, so that `renderToStaticMarkup` includes them.
vi.mock('../../../ui/below_screens', () => ({
  BelowScreens: ({ children }: { readonly children: ReactNode }) => children,
}));

// Keeps the real module except for `showFailure`, whose reasons are collected. Vitest moves this
// call above the imports, which works because `refusals` is read when a failure is shown, not when
// the mock is set up.
vi.mock('../../../ui/snack_bars', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  showFailure: (_: string, reason: string) => refusals.push(reason),
}));

let room: TestRoom;
let scope: Scope;
let mic: MicControl;
let refusals: string[];
/**
 * Not reset between tests, so each test moves its clock one minute further than the previous one:
 * 60,000 ms, then 120,000 ms, and so on.
 */
let minutes = 0;

// The voice factory is set before the room connects, and the control starts observing before a
// test reports any mic state. Its reaction to `isOnMic` runs on changes only, so a turn that began
// earlier would not open the controls.
beforeEach(async () => {
  room = new TestRoom();
  wantMic();
  setRoomVoiceFactory(() => new SlowVoice());
  // Lets the permission that the device granted in the previous test expire.
  await room.device.clock.advance(60_000 * ++minutes);
  await room.connect();
  for (const { nameId, nickname } of [NOUR, SARA, OMAR]) addMember(nameId, nickname);
  refusals = [];
  scope = new Scope();
  mic = new MicControl();
  mic.startObserving(scope);
});

// The scope ends first, so that the control's reactions and its timer are gone before the room
// disconnects.
afterEach(() => {
  scope.end();
  room.disconnect();
});

/** A microphone that is still being opened when the test ends. */
class SlowVoice extends FakeVoice {
  /**
   * `capturing` is created by the parent class, so it can be made observable only after `super()`.
   */
  constructor() {
    super();
    makeObservable(this, { capturing: observable });
  }

  /**
   * `capturing` is set at once, but the promise never settles, so code that awaits the start gets
   * no further.
   */
  override start(): Promise<boolean> {
    this.capturing = true;
    return new Promise(() => {});
  }
}

type TalkPolicy = RoomSettings['talkPolicy'];

/**
 * Writes to the model directly instead of sending a server message, and resets all other settings
 * to their defaults.
 */
function setTalkPolicy(talkPolicy: TalkPolicy): void {
  model.room.settings = { ...DEFAULT_ROOM_SETTINGS, talkPolicy };
}

/**
 * `more` is spread last, so it can replace the defaults and even `holders`. The single mic place
 * reported by default keeps the control from ending turns itself; a test of that has to pass
 * `micSlots: 0`.
 */
async function reportMicState(holders: readonly JsonObject[], more: JsonObject = {}) {
  await room.receive('MIC_STATE', { holders, queue: [], micSlots: 1, ...more });
}

/**
 * The names of the mic requests so far, in order. The filter drops others, such as those made
 * while connecting.
 */
const sent = () => room.server.requests.map(({ op }) => op).filter((op) => op.startsWith('MIC_'));

// Each row has the talk policy, both header lines, the user's own state, the holders and the
// queue. An unlimited turn beats its remaining 90 seconds, an `empty` holder doesn't count as a
// speaker, and a shared talk counts down to the latest end: 90 and 30 seconds give 01:30.
test.each<[TalkPolicy, string, string, string, JsonObject[], JsonObject[]]>([
  ['everybody', 'Mic available', '', 'off', [], []],
  ['everybody', 'Omar', '01:30', 'off', [{ ...OMAR, remainingSec: 90 }], []],
  [
    'everybody',
    'Omar',
    'Open time',
    'off',
    [{ ...OMAR, remainingSec: 90, unlimited: true }],
    [SARA],
  ],
  ['everybody', 'Waiting for mic', 'Position 2 in queue', 'waiting', [OMAR], [SARA, NOUR]],
  ['everybody', 'Mic queue waiting', '', 'off', [{ empty: true }], [SARA]],
  ['everybody', 'Nour', '01:01:01', 'heard', [{ ...NOUR, remainingSec: 3661 }], []],
  ['everybody', 'Shared talk', '01:30', 'off', [OMAR, SARA].map(withSeconds(90, 30)), []],
  ['members', 'Mic unavailable', 'Mic for members and moderators', 'off', [], []],
  ['nobody', 'Talk disabled', '', 'off', [], []],
  ['nobody', 'Omar', 'Open time', 'off', [OMAR], []],
  ['fourSeats', '4 mics • 2/4', 'Choose an empty seat', 'off', [OMAR, SARA], []],
  ['fourSeats', '4 mics • 1/4', 'You are on mic now', 'heard', [NOUR], []],
])(
  'with the talk policy %s, the header can show "%s" and "%s"',
  async (talk, first, second, ownState, holders, queue) => {
    setTalkPolicy(talk);
    await reportMicState(holders, { queue });
    const more = micHeaderDetails(mic);
    // `false` if the details are a text, otherwise the seconds left. An end 90,000 ms from now
    // gives 90, which is formatted as 01:30.
    const left = typeof more !== 'string' && (more.endsAt - room.device.clock.now()) / 1000;
    expect(micHeaderTitle(mic)).toBe(first);
    expect(left === false ? more : formatSeconds(left, true)).toBe(second);
    expect(mic.ownState).toBe(ownState);
  },
);

test('seats show times of more than an hour in minutes', () => {
  // Without the hour format, 3700 seconds are 61 full minutes (3660 seconds) and 40 seconds.
  expect([59, 3700].map((seconds) => formatSeconds(seconds, false))).toEqual(['00:59', '61:40']);
});

/**
 * Pairs holders with times by index, so Omar gets 90 seconds and Sara 30.
 */
function withSeconds(...seconds: readonly number[]) {
  return (holder: JsonObject, index: number) => ({ ...holder, remainingSec: seconds[index] });
}

test('changing who may speak unlocks hand raising, but changing other settings does not', async () => {
  const change = (settings: JsonObject) =>
    room.receive('ROOM_SETTINGS_UPDATED', { room: settings });
  // The lock has to survive the change of style. After the talk setting has changed, the request
  // must go out without a refusal.
  await reportMicState([], { handRaiseLocked: '1' });
  await change({ style_room: '#0f766e' });
  expect(model.room.handRaiseLocked).toBe(true);
  await change({ talk_setting: '3' });
  await change({ talk_setting: '0' });
  room.server.answers.MIC_REQUEST = () => ['MIC_REQUEST_OK', { status: 'QUEUED' }];
  void mic.toggleMic();
  await room.device.clock.advance(0);
  expect([refusals, sent()[0]]).toEqual([[], 'MIC_REQUEST']);
});

// Each row has the talk policy, the user's rank, extra mic state, the refusals and the first
// request. The ranks lie on both sides of a limit: 1 and 2 for `admins`, 9 and 10 for `nobody`.
// Rank 9 sees the denial rather than the lock message, because `toggleMic` considers the lock only
// for users who may speak. Seats ignore the lock, since `toggleSeat` doesn't check it.
test.each<[TalkPolicy, number, JsonObject, string[], string | undefined]>([
  ['everybody', 0, {}, [], 'MIC_REQUEST'],
  ['members', 0, {}, ['Mic is available for members and moderators only'], undefined],
  ['admins', 1, {}, ['Mic is available for moderators only'], undefined],
  ['admins', 2, {}, [], 'MIC_REQUEST'],
  ['nobody', 9, { handRaiseLocked: '1' }, ['Mic is disabled except for owner 10'], undefined],
  ['nobody', 10, { handRaiseLocked: '1' }, [], 'MIC_REQUEST'],
  [
    'everybody',
    0,
    { handRaiseLocked: '1' },
    ['You cannot raise your hand until a speaker comes down'],
    undefined,
  ],
  ['fourSeats', 0, { handRaiseLocked: '1' }, [], 'MIC_SEAT_CLAIM'],
])(
  'with the talk policy %s, a mic request from rank %s in the mic state %j shows the errors %j',
  async (talk, rank, settings, expectedRefusals, request) => {
    setTalkPolicy(talk);
    model.room.ownRank = rank;
    room.server.answers.MIC_REQUEST = () => ['MIC_REQUEST_OK', { status: 'QUEUED' }];
    room.server.answers.MIC_SEAT_CLAIM = () => ['MIC_SEAT_CLAIM_OK', { ok: true }];
    await reportMicState([], settings);
    void (talk === 'fourSeats' ? mic.toggleSeat(0) : mic.toggleMic());
    await room.device.clock.advance(0);
    expect(refusals).toEqual(expectedRefusals);
    // `undefined` if the control refused by itself, before anything reached the server.
    expect(sent()[0]).toBe(request);
    expect(mic.isBusy).toBe(false);
  },
);

test('without access to a microphone, sends no request and tells the user why', async () => {
  room.device.phone.mediaWorks = false;
  // Can be awaited directly, because the action ends at the failed microphone access and needs no
  // server reply.
  await mic.toggleMic();
  expect([refusals, sent()]).toEqual([['Please allow microphone access first'], []]);
});

test('ignores a second tap on the mic button during a request, and enables the button again after an error reply', async () => {
  room.server.answers.MIC_REQUEST = () => ['ERR', { code: 'MIC_NOT_ALLOWED' }];
  // Both calls happen before any reply. The second is dropped, not queued, so a single request is
  // sent.
  void mic.toggleMic();
  void mic.toggleMic();
  expect(mic.isBusy).toBe(true);
  // Moving the clock by 0 ms is enough for the request and its reply to be processed.
  await room.device.clock.advance(0);
  expect([sent(), refusals]).toEqual([
    ['MIC_REQUEST'],
    ['You do not have enough permissions to perform this action'],
  ]);
  expect(mic.isBusy).toBe(false);
});

// `MIC_NOT_ALLOWED` gives a different text here than in the previous test, because the user is
// also muted by a moderator.
test.each([
  ['MUTED', false, en.mic_stopped],
  ['MIC_NOT_ALLOWED', true, en.mic_stopped],
  ['MIC_FULL', false, en.refused_full],
])(
  'tells the user why the server rejected the mic request with %s (muted by a moderator: %s)',
  async (code, audioMuted, why) => {
    room.server.answers.MIC_REQUEST = () => ['ERR', { code }];
    changeOwnMember({ audioMuted });
    void mic.toggleMic();
    await room.device.clock.advance(0);
    expect(refusals).toEqual([why]);
  },
);

test('the mic button also leaves the queue and the mic', async () => {
  room.server.answers.MIC_LEAVE = () => ['MIC_LEAVE_OK', { changed: true }];
  // The first pass starts in the queue, the second on the mic, where `holders` replaces the empty
  // list. Both are left with the same request.
  for (const lists of [{ queue: [NOUR] }, { holders: [NOUR] }]) {
    await reportMicState([], lists);
    expect(mic.ownState).not.toBe('off');
    void mic.toggleMic();
    await room.device.clock.advance(0);
    expect(mic.ownState).toBe('off');
    // Reports that arrive earlier are ignored, since they may be older than the request to leave.
    await room.device.clock.advance(6000);
  }
  expect(sent()).toEqual(['MIC_LEAVE', 'MIC_LEAVE']);
});

// `idx` counts from 0 and `slot` from 1, so `idx: 3` is the fourth seat and `slot: 2` the second.
// If only some holders have a number, those without one get no seat. If none has, they fill the
// seats in order, skipping empty entries.
test.each<[string, JsonObject[], string[]]>([
  [
    'all holders have a seat number',
    [
      { ...OMAR, idx: 3 },
      { ...SARA, slot: 2 },
    ],
    ['', 'Sara', '', 'Omar'],
  ],
  ['one holder has no number', [OMAR, { ...SARA, slot: 3 }], ['', '', 'Sara', '']],
  ['no holder has a number', [OMAR, { empty: true }, SARA], ['Omar', 'Sara', '', '']],
  [
    'one holder has no name',
    [OMAR, { slot: 2, icon: '3' }].map((who, idx) => ({ ...who, idx })),
    ['Omar', '', '', ''],
  ],
])('shows the mic holders on the right seats if %s', async (_which, holders, seats) => {
  await reportMicState(holders);
  expect(mic.seats.map((occupant) => occupant?.nickname ?? '')).toEqual(seats);
});

test("the user's seat lights up at the same voice level as any other seat", async () => {
  await reportMicState([{ ...NOUR, idx: 0 }]);
  const heardAt = (inputLevel: number) => {
    Object.assign(roomVoice(), { inputLevel });
    return mic.isOwnVoiceHeard;
  };
  // The limit applies to the exact level. `micInputLevel` of the control would round 10 down to 0,
  // so `isOwnVoiceHeard` must not use it.
  expect([9, 10].map(heardAt)).toEqual([false, true]);
});

/**
 * Works only while the user is on the mic, since there is no audibility otherwise.
 */
const states = () => [mic.ownState, tr(ownAudibility()!.textKey)];

test('a user on the mic whose voice reaches nobody is shown as unheard', async () => {
  await reportMicState([NOUR]);
  expect(states()).toEqual(['heard', 'You are on mic now']);
  const unheard = ['unheard', en.mic_cut_off];
  Object.assign(roomVoice(), { unheard: 'no route' });
  expect(states()).toEqual(unheard);
  // Cleared first, so that the possibly lost session alone accounts for the next result.
  Object.assign(roomVoice(), { unheard: null });
  currentSession()!.isPossiblyLost = true;
  expect(states()).toEqual(unheard);
  // Muting doesn't hide a broken route, unlike missing sound, which the next test expects to give
  // way to `muted`.
  muteOwnMic(true);
  expect(states()).toEqual(unheard);
});

test('tells the user if there is no sound from their microphone, unless they have muted it', async () => {
  await reportMicState([NOUR]);
  Object.assign(roomVoice(), { unheard: 'no sound' });
  expect(states()).toEqual(['unheard', 'No sound from your mic']);
  // With the controls open, the header would leave this warning out.
  mic.setExpanded(false);
  expect(micHeaderDetails(mic)).toBe('No sound from your mic');
  muteOwnMic(true);
  expect(states()).toEqual(['muted', 'Mic muted • still on mic']);
  muteOwnMic(false);
  Object.assign(roomVoice(), { unheard: null });
  expect(states()).toEqual(['heard', 'You are on mic now']);
});

test('the member list and the lock screen also show that the user cannot be heard', async () => {
  await reportMicState([NOUR]);
  // The isolate marks around the nickname are removed, so that the lock screen text can be
  // compared with plain text.
  const shownStates = () => [
    memberRowData(ownMember()!).mic,
    stripIsolateMarks(lockScreenRoom().text),
  ];
  expect(shownStates()).toEqual([{ state: 'live' }, 'Speaking now: Nour']);
  Object.assign(roomVoice(), { unheard: 'no sound' });
  expect(shownStates()).toEqual([
    { state: 'silent', textKey: 'mic_silent' },
    'No sound from your mic',
  ]);
});

test('on other screens, the mic strip shows the user as live only while other users can hear them', async () => {
  await reportMicState([{ ...NOUR, remainingSec: 90 }]);
  navigation.replaceAll('/GeneralSetSrc');
  // Renders the strip with a context that holds nothing but `mic`, and returns its tone and
  // whether the countdown is visible. The clock stands still, so the time stays at 01:30.
  const strip = () => {
    const value = { mic } as RoomController;
    const html = renderToStaticMarkup(
      createElement(RoomContext, { value }, createElement(MicStrip)),
    );
    return [/data-tone="(.*?)"/.exec(html)?.[1], html.includes('01:30')];
  };
  expect(strip()).toEqual(['live', true]);
  muteOwnMic(true);
  expect(strip()).toEqual(['held', true]);
  muteOwnMic(false);
  for (const unheard of ['no route', 'no sound']) {
    Object.assign(roomVoice(), { unheard });
    expect(strip()).toEqual(['held', false]);
  }
});

test('a user can take neither an occupied seat nor a second seat', async () => {
  setTalkPolicy('fourSeats');
  await reportMicState([
    { ...OMAR, idx: 0 },
    { ...NOUR, idx: 1 },
  ]);
  // Seat 0 is Omar's. Seat 2 is free, but the user already sits on seat 1.
  await mic.toggleSeat(0);
  await mic.toggleSeat(2);
  expect(refusals).toEqual(['This seat is taken, choose an empty one', 'You are on mic now']);
  room.server.answers.MIC_SEAT_LEAVE = () => ['MIC_SEAT_LEAVE_OK'];
  void mic.toggleSeat(1);
  await room.device.clock.advance(0);
  // The control counts seats from 0 and the server from 1, so leaving seat 1 sends slot 2. The
  // seat is then shown as empty without a new report.
  expect(room.server.dataOf('MIC_SEAT_LEAVE')).toMatchObject([{ slot: 2 }]);
  expect(mic.seats.map((occupant) => occupant?.nickname)).toEqual([
    'Omar',
    undefined,
    undefined,
    undefined,
  ]);
});

// The app ends the turn itself only if the server reports no mic places and the room has no seats.
// The chat line about the end appears in that case alone.
test.each<[TalkPolicy, number, string[]]>([
  ['everybody', 0, ['MIC_LEAVE']],
  ['everybody', 1, []],
  ['fourSeats', 0, []],
])(
  "with the talk policy %s and %i reported mic places, the app sends %j when the user's time is up",
  async (talk, micSlots, ops) => {
    setTalkPolicy(talk);
    room.server.answers.MIC_LEAVE = () => ['MIC_LEAVE_OK', { changed: true }];
    await reportMicState([{ ...NOUR, remainingSec: 30 }], { micSlots });
    // One millisecond before the 30 seconds are over, nothing may have been sent yet.
    await room.device.clock.advance(29_999);
    expect(sent()).toEqual([]);
    await room.device.clock.advance(1);
    expect(sent()).toEqual(ops);
    expect(room.texts).toEqual(ops.map(() => 'Microphone time ended'));
  },
);

test('opens the mic controls at the start of each turn, unless the user has disabled this', async () => {
  mic.setExpanded(false);
  await reportMicState([NOUR]);
  expect(mic.isExpanded).toBe(true);
  personalSettings.hideMicControlsOnAcquire = true;
  // The empty report ends the previous turn. Without it, `isOnMic` would stay true and the control
  // would not react to the next report.
  for (const isMuted of [false, true]) {
    muteOwnMic(isMuted);
    await reportMicState([]);
    await reportMicState([NOUR]);
    // If the turn starts muted, the user needs the controls to unmute.
    expect(mic.isExpanded).toBe(isMuted);
  }
  // The settings outlive the test, so the default has to be restored for later ones.
  personalSettings.hideMicControlsOnAcquire = false;
});
