import { makeObservable, observable } from 'mobx';
import { createElement, type ReactNode } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { en } from '../../../i18n/en';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { DEFAULT_ROOM_SETTINGS, type RoomSettings } from '../../../model/room_settings';
import { shownRoom } from '../../../session/connection/lock_screen_display';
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
import { factsOf } from '../members/member_facts';
import { RoomContext } from '../room_context';
import type { RoomController } from '../room_controller';
import { formatSeconds } from './countdown';
import { roomMicHeaderPrimary, roomMicHeaderSecondary } from './header_texts';
import { MicControl } from './mic_control';
import { MicStrip } from './mic_strip';

const NOUR = { nameId: 5, nickname: 'Nour' };
const SARA = { nameId: 6, nickname: 'Sara' };
const OMAR = { nameId: 7, nickname: 'Omar' };

vi.mock('../../../ui/below_screens', () => ({
  BelowScreens: ({ children }: { readonly children: ReactNode }) => children,
}));

vi.mock('../../../ui/snack_bars', () => ({
  showFailure: (_: string, reason: string) => refusals.push(reason),
}));

let room: TestRoom;
let scope: Scope;
let mic: MicControl;
let refusals: string[];
let minutes = 0;

beforeEach(async () => {
  room = new TestRoom();
  wantMic();
  setRoomVoiceFactory(() => new SlowVoice());
  // What the device allowed in the last test no longer counts.
  await room.device.clock.advance(60_000 * ++minutes);
  await room.connect();
  for (const { nameId, nickname } of [NOUR, SARA, OMAR]) addMember(nameId, nickname);
  refusals = [];
  scope = new Scope();
  mic = new MicControl();
  mic.open(scope);
});

afterEach(() => {
  scope.end();
  room.disconnect();
});

/** A microphone that is still being opened when the test is over. */
class SlowVoice extends FakeVoice {
  constructor() {
    super();
    makeObservable(this, { capturing: observable });
  }

  override start(): Promise<boolean> {
    this.capturing = true;
    return new Promise(() => {});
  }
}

type TalkPolicy = RoomSettings['talkPolicy'];

function setTalkPolicy(talkPolicy: TalkPolicy): void {
  model.room.settings = { ...DEFAULT_ROOM_SETTINGS, talkPolicy };
}

async function reportMicState(holders: readonly JsonObject[], more: JsonObject = {}) {
  await room.receive('MIC_STATE', { holders, queue: [], micSlots: 1, ...more });
}

const sent = () => room.server.requests.map(({ op }) => op).filter((op) => op.startsWith('MIC_'));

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
])('talk for %s can show "%s", "%s"', async (talk, first, second, own, holders, queue) => {
  setTalkPolicy(talk);
  await reportMicState(holders, { queue });
  const more = roomMicHeaderSecondary(mic);
  const left = typeof more !== 'string' && (more.endsAt - room.device.clock.now()) / 1000;
  expect(roomMicHeaderPrimary(mic)).toBe(first);
  expect(left === false ? more : formatSeconds(left, true)).toBe(second);
  expect(mic.ownState).toBe(own);
});

test('a seat counts an hour in minutes', () => {
  expect([59, 3700].map((seconds) => formatSeconds(seconds, false))).toEqual(['00:59', '61:40']);
});

function withSeconds(...seconds: readonly number[]) {
  return (holder: JsonObject, index: number) => ({ ...holder, remainingSec: seconds[index] });
}

test('hands that were held down may be raised once others may speak, and not by another color', async () => {
  const change = (settings: JsonObject) =>
    room.receive('ROOM_SETTINGS_UPDATED', { room: settings });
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
  'with talk for %s rank %s with %j is told %j',
  async (talk, rank, settings, expectedRefusals, request) => {
    setTalkPolicy(talk);
    model.room.ownRank = rank;
    room.server.answers.MIC_REQUEST = () => ['MIC_REQUEST_OK', { status: 'QUEUED' }];
    room.server.answers.MIC_SEAT_CLAIM = () => ['MIC_SEAT_CLAIM_OK', { ok: true }];
    await reportMicState([], settings);
    void (talk === 'fourSeats' ? mic.toggleSeat(0) : mic.toggleMic());
    await room.device.clock.advance(0);
    expect(refusals).toEqual(expectedRefusals);
    expect(sent()[0]).toBe(request);
    expect(mic.isBusy).toBe(false);
  },
);

test('without a microphone nothing is asked, and the user learns why', async () => {
  room.device.phone.mediaWorks = false;
  await mic.toggleMic();
  expect([refusals, sent()]).toEqual([['Please allow microphone access first'], []]);
});

test('a second tap waits for the first, and a refusal by the server frees the button', async () => {
  room.server.answers.MIC_REQUEST = () => ['ERR', { code: 'MIC_NOT_ALLOWED' }];
  void mic.toggleMic();
  void mic.toggleMic();
  expect(mic.isBusy).toBe(true);
  await room.device.clock.advance(0);
  expect([sent(), refusals]).toEqual([
    ['MIC_REQUEST'],
    ['You do not have enough permissions to perform this action'],
  ]);
  expect(mic.isBusy).toBe(false);
});

test.each([
  ['MUTED', false, en.mic_stopped],
  ['MIC_NOT_ALLOWED', true, en.mic_stopped],
  ['MIC_FULL', false, en.refused_full],
])('who is refused the mic with %s (stopped: %s) reads why', async (code, audioMuted, why) => {
  room.server.answers.MIC_REQUEST = () => ['ERR', { code }];
  changeOwnMember({ audioMuted });
  void mic.toggleMic();
  await room.device.clock.advance(0);
  expect(refusals).toEqual([why]);
});

test('who waits or speaks gives it back with the same tap', async () => {
  room.server.answers.MIC_LEAVE = () => ['MIC_LEAVE_OK', { changed: true }];
  for (const lists of [{ queue: [NOUR] }, { holders: [NOUR] }]) {
    await reportMicState([], lists);
    expect(mic.ownState).not.toBe('off');
    void mic.toggleMic();
    await room.device.clock.advance(0);
    expect(mic.ownState).toBe('off');
    // Until then a report may be older than the leave.
    await room.device.clock.advance(6000);
  }
  expect(sent()).toEqual(['MIC_LEAVE', 'MIC_LEAVE']);
});

test.each<[string, JsonObject[], string[]]>([
  [
    'the seats are numbered',
    [
      { ...OMAR, idx: 3 },
      { ...SARA, slot: 2 },
    ],
    ['', 'Sara', '', 'Omar'],
  ],
  ['one has no number', [OMAR, { ...SARA, slot: 3 }], ['', '', 'Sara', '']],
  ['nobody has a number', [OMAR, { empty: true }, SARA], ['Omar', 'Sara', '', '']],
  [
    'one has no name',
    [OMAR, { slot: 2, icon: '3' }].map((who, idx) => ({ ...who, idx })),
    ['Omar', '', '', ''],
  ],
])('where %s, the stage shows who sits where', async (_which, holders, seats) => {
  await reportMicState(holders);
  expect(mic.seats.map((sitter) => sitter?.nickname ?? '')).toEqual(seats);
});

test('the own microphone lights the own seat from the same level on as any other', async () => {
  await reportMicState([{ ...NOUR, idx: 0 }]);
  const heardAt = (inputLevel: number) => {
    Object.assign(roomVoice(), { inputLevel });
    return mic.isOwnVoiceHeard;
  };
  expect([9, 10].map(heardAt)).toEqual([false, true]);
});

const states = () => [mic.ownState, tr(ownAudibility()!.words)];

test('who has the mic and reaches nobody is shown as unheard', async () => {
  await reportMicState([NOUR]);
  expect(states()).toEqual(['heard', 'You are on mic now']);
  const unheard = ['unheard', en.mic_cut_off];
  Object.assign(roomVoice(), { unheard: 'no way' });
  expect(states()).toEqual(unheard);
  Object.assign(roomVoice(), { unheard: null });
  currentSession()!.isCutOff = true;
  expect(states()).toEqual(unheard);
  muteOwnMic(true);
  expect(states()).toEqual(unheard);
});

test('who speaks into a microphone that gives no sound reads it, unless they have muted it themselves', async () => {
  await reportMicState([NOUR]);
  Object.assign(roomVoice(), { unheard: 'no sound' });
  expect(states()).toEqual(['unheard', 'No sound from your mic']);
  mic.setExpanded(false);
  expect(roomMicHeaderSecondary(mic)).toBe('No sound from your mic');
  muteOwnMic(true);
  expect(states()).toEqual(['muted', 'Mic muted • still on mic']);
  muteOwnMic(false);
  Object.assign(roomVoice(), { unheard: null });
  expect(states()).toEqual(['heard', 'You are on mic now']);
});

test('who is not heard reads the same in the list of members, and where the phone shows the room', async () => {
  await reportMicState([NOUR]);
  const shownStates = () => [factsOf(ownMember()!).mic, stripIsolateMarks(shownRoom().text)];
  expect(shownStates()).toEqual([{ state: 'live' }, 'Speaking now: Nour']);
  Object.assign(roomVoice(), { unheard: 'no sound' });
  expect(shownStates()).toEqual([
    { state: 'silent', words: 'mic_silent' },
    'No sound from your mic',
  ]);
});

test('wherever the user is, their mic looks open only while it is heard, and counts no time in vain', async () => {
  await reportMicState([{ ...NOUR, remainingSec: 90 }]);
  navigation.replaceAll('/GeneralSetSrc');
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
  for (const unheard of ['no way', 'no sound']) {
    Object.assign(roomVoice(), { unheard });
    expect(strip()).toEqual(['held', false]);
  }
});

test('a seat of somebody else is refused, and so is a second one', async () => {
  setTalkPolicy('fourSeats');
  await reportMicState([
    { ...OMAR, idx: 0 },
    { ...NOUR, idx: 1 },
  ]);
  await mic.toggleSeat(0);
  await mic.toggleSeat(2);
  expect(refusals).toEqual(['This seat is taken, choose an empty one', 'You are on mic now']);
  room.server.answers.MIC_SEAT_LEAVE = () => ['MIC_SEAT_LEAVE_OK'];
  void mic.toggleSeat(1);
  await room.device.clock.advance(0);
  expect(room.server.dataOf('MIC_SEAT_LEAVE')).toMatchObject([{ slot: 2 }]);
  expect(mic.seats.map((sitter) => sitter?.nickname)).toEqual([
    'Omar',
    undefined,
    undefined,
    undefined,
  ]);
});

test.each<[TalkPolicy, number, string[]]>([
  ['everybody', 0, ['MIC_LEAVE']],
  ['everybody', 1, []],
  ['fourSeats', 0, []],
])(
  'where %s may talk, at %i told places, the end of the own time sends %j',
  async (talk, micSlots, ops) => {
    setTalkPolicy(talk);
    room.server.answers.MIC_LEAVE = () => ['MIC_LEAVE_OK', { changed: true }];
    await reportMicState([{ ...NOUR, remainingSec: 30 }], { micSlots });
    await room.device.clock.advance(29_999);
    expect(sent()).toEqual([]);
    await room.device.clock.advance(1);
    expect(sent()).toEqual(ops);
    expect(room.texts).toEqual(ops.map(() => 'Microphone time ended'));
  },
);

test('the controls open with each turn, unless the user wants them hidden', async () => {
  mic.setExpanded(false);
  await reportMicState([NOUR]);
  expect(mic.isExpanded).toBe(true);
  personalSettings.hideMicControlsOnAcquire = true;
  for (const isMuted of [false, true]) {
    muteOwnMic(isMuted);
    await reportMicState([]);
    await reportMicState([NOUR]);
    // To be heard they would have to find them.
    expect(mic.isExpanded).toBe(isMuted);
  }
  personalSettings.hideMicControlsOnAcquire = false;
});
