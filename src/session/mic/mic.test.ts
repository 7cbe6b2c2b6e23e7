/*
 * Runs the mic code against a fake server, clock and voice, from requests and reports to mutes,
 * reconnects and turns granted in the background. Tests set `room.server.answers` for the replies
 * they want, push `MIC_STATE` reports with `report`, and move the fake clock to reach retries and
 * time limits. They then compare what the user hears and sees (`voice`, `speakers`, `places`,
 * `room.texts`) with what was sent to the server. An operation without a configured answer stays
 * unanswered, which several tests rely on.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { en } from '../../i18n/en';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { Envelope } from '../../remote/envelope';
import type { JsonObject } from '../../text/lenient_json';
import { currentSession } from '../room_session';
import { addMember, TestRoom } from '../testing';
import { muteOwnMic, muteRoomSound } from './mic_mutes';
import { micSeats, micSpeakers } from './mic_places';
import { leaveMic, requestMic, stopOwnMic, takeSeat } from './mic_requests';
import { clearMicLists } from './mic_state';
import { setRoomVoiceFactory } from './room_voice';
import { FakeVoice, wantMic } from './testing';

/**
 * `NOUR` is the user of this device, so reports that list this id open or close the microphone.
 * The other two are ordinary members.
 */
const NOUR = { nameId: 5, nickname: 'Nour' };
const SARA = { nameId: 6, nickname: 'Sara' };
const OMAR = { nameId: 7, nickname: 'Omar' };

let room: TestRoom;
/**
 * Holds the voice that the factory made last, so after a reconnect that makes a new one, the
 * assertions read the new one.
 */
let voice: FakeVoice;

beforeEach(async () => {
  setRoomVoiceFactory(() => {
    voice = new FakeVoice();
    return voice;
  });
  room = new TestRoom();
  await room.connect();
  for (const { nameId, nickname } of [SARA, OMAR, NOUR]) addMember(nameId, nickname);
  await report([]);
});

afterEach(() => room.disconnect());

/**
 * `more` is spread last and can replace the defaults: `{ holders: undefined }` produces a report
 * without a list of speakers, which differs from an empty list.
 */
const report = (holders: readonly JsonObject[], more: JsonObject = {}) =>
  room.receive('MIC_STATE', { holders, queue: [], ...more });
const speakers = () => micSpeakers().map(({ nickname }) => nickname);
/**
 * As the expectations below show, the first speaker has place 1, a second speaker -1 and the first
 * member in the queue 2.
 */
const places = () => model.room.members.all.map(({ nickname, micPlace }) => [nickname, micPlace]);

/** Waits until the server has replied, and returns the result of the operation. */
async function answered<T>(operation: Promise<T>): Promise<T> {
  // Advancing by 0 runs what is already due without letting any timeout pass.
  await room.device.clock.advance(0);
  return operation;
}

test('a mic report updates the seats and the queue, and sorts the member list', async () => {
  // Null and empty entries must be skipped. `slot` counts from 1 and `idx` from 0, and `idx` wins
  // if both are given: slot 4 puts Omar in the last of four seats, while idx 1 puts Sara in the
  // second despite her slot 4.
  const holders = [
    null as never,
    { nickname: 'Nobody', empty: true, idx: 0 },
    { ...OMAR, slot: 4, remainingSec: 30 },
    { ...SARA, idx: 1, slot: 4 },
  ];
  // The flag arrives as the string '1' and must still be read as true.
  await report(holders, { queue: [NOUR], micSlots: 4, approvalRequired: '1' });
  expect(model.room).toMatchObject({
    seatCount: 4,
    micApprovalRequired: true,
  });
  expect(speakers()).toEqual(['Omar', 'Sara']);
  expect(micSeats().map((sitter) => sitter?.nickname)).toEqual([
    undefined,
    'Sara',
    undefined,
    'Omar',
  ]);
  expect(places()).toEqual([
    ['Omar', 1],
    ['Sara', -1],
    ['Nour', 2],
  ]);
  // The user is only in the queue, so the microphone must stay closed.
  expect(voice.capturing).toBe(false);
});

test("if the server sends no list of speakers, the app reads the single speaker's name instead", async () => {
  const name = (activeNickname: string) =>
    report([], { holders: undefined, activeNickname, activeRemainingSec: 30 });
  // The second name replaces the first rather than joining it, and the speaker moves to the top of
  // the member list.
  for (const nickname of ['Sara', 'Omar']) {
    await name(nickname);
    expect([speakers(), places()[0]]).toEqual([[nickname], [nickname, 1]]);
  }
  expect(micSpeakers()[0]?.endsAt).toBe(room.device.clock.now() + 30_000);
  // These three values stand for an empty mic. Omar is put back before each one, so every pass
  // proves that a speaker was removed.
  for (const nobody of ['', 'T', 'X']) {
    await name('Omar');
    await name(nobody);
    expect(speakers()).toEqual([]);
  }
  // With two speakers known from a list, a single name that is one of them must not shrink the
  // list to that name.
  await report([SARA, OMAR]);
  await name('Omar');
  expect(speakers()).toEqual(['Sara', 'Omar']);
});

// One row gives only the id and the other only the nickname. Either must be enough to match the
// member who appears later.
test.each([{ nameId: 8 }, { nickname: 'Late' }])(
  'a member who arrives after a mic report with %j is shown at the mic',
  async (named) => {
    const late = { nameId: 8, nickname: 'Late' };
    await report([named]);
    await room.receive('PRESENCE_STATE', { members: [SARA, late] });
    expect(places()).toContainEqual(['Late', 1]);
  },
);

test('the microphone opens as soon as the mic is granted, and an outdated report does not close it', async () => {
  room.server.answers.MIC_REQUEST = () => ['MIC_REQUEST_OK', { ok: true, status: 'on_mic' }];
  expect(await answered(requestMic('7'))).toMatchObject({ status: 'done' });
  expect(voice.capturing).toBe(true);
  // The grant is newer than this empty report, so the microphone stays open. Once a report has
  // listed the user, the next empty one does end the turn.
  await report([]);
  expect(voice.capturing).toBe(true);
  await report([NOUR]);
  await report([]);
  expect(voice.capturing).toBe(false);
});

test('the user loses a granted mic if no report confirms it', async () => {
  room.server.answers.MIC_REQUEST = () => ['MIC_REQUEST_OK', { status: 'ON_MIC' }];
  await answered(requestMic('7'));
  // This report leaves the user out, which doesn't end the turn at once. The grant survives 4,499
  // ms without confirmation and expires at 4,500 ms.
  await report([SARA]);
  await room.device.clock.advance(4499);
  expect(voice.capturing).toBe(true);
  await room.device.clock.advance(1);
  expect(voice.capturing).toBe(false);
});

// The status outweighs `ok`: a reply with `ok: false` still counts as done if its status is ON_MIC
// or QUEUED. The microphone nevertheless stays closed in all these rows until a report lists the
// user.
test.each([
  ['ERR', { code: 'MIC_NOT_ALLOWED' }, 'refused'],
  ['MIC_REQUEST_OK', { ok: false, code: 'MIC_NOT_ALLOWED' }, 'refused'],
  ['MIC_REQUEST_OK', { ok: false, status: 'ON_MIC' }, 'done'],
  ['MIC_REQUEST_OK', { ok: false, status: 'QUEUED' }, 'done'],
  ['MIC_REQUEST_OK', { status: 'QUEUED' }, 'done'],
])(
  'after the reply %s %j, the result of the mic request is "%s" and the microphone stays closed',
  async (op, data, result) => {
    room.server.answers.MIC_REQUEST = () => [op, data];
    expect(await answered(requestMic('7'))).toMatchObject({ status: result });
    expect(voice.capturing).toBe(false);
    // Only a user who is still waiting for the mic is heard when they get it.
    await report([NOUR]);
    expect([voice.capturing, voice.inputMuted]).toEqual([true, result === 'refused']);
  },
);

// Seat claims are judged more strictly than mic requests: `ok` must be present and true, so ON_MIC
// alone is refused here.
test.each([
  [{ ok: true, status: 'ON_MIC' }, 'done'],
  [{ ok: false, status: 'QUEUED' }, 'refused'],
  [{ status: 'ON_MIC' }, 'refused'],
])('after the reply %j, the result of the seat request is "%s"', async (answer, status) => {
  room.server.answers.MIC_SEAT_CLAIM = () => ['MIC_SEAT_CLAIM_OK', answer];
  expect(await answered(takeSeat('7', 2))).toMatchObject({ status });
  expect(voice.capturing).toBe(status === 'done');
});

test.each([
  ['at the mic', { holders: [NOUR], queue: [] }, true],
  ['in the queue', { holders: [SARA], queue: [NOUR] }, false],
])('a mic report that lists the user %s confirms their request', async (_, told, isSpeaking) => {
  // No answer is set for the request, so only a report can settle it. The first report doesn't
  // mention the user and must leave the request pending.
  const request = requestMic('7');
  await report([SARA]);
  await room.receive('MIC_STATE', told);
  expect(await request).toMatchObject({ status: 'done' });
  expect(voice.capturing).toBe(isSpeaking);
});

test('a user who cancels a mic request before the server replies does not get the mic', async () => {
  const request = requestMic('7');
  // Lets the request reach the fake server, so that its `rid` can be looked up below. The grant is
  // then sent by hand after the user has already left.
  await room.device.clock.advance(0);
  const leaving = leaveMic('7');
  const { rid } = room.server.requests.find(({ op }) => op === 'MIC_REQUEST')!;
  room.server.send(new Envelope('MIC_REQUEST_OK', { rid, data: { status: 'ON_MIC' } }));
  await room.device.clock.advance(2000);
  await leaving;
  expect(await request).toMatchObject({ status: 'refused' });
  expect(voice.capturing).toBe(false);
});

test('leaving the mic takes effect immediately, and the request is retried until the server replies', async () => {
  await report([{ ...NOUR, idx: 0, remainingSec: 9 }]);
  expect(voice.capturing).toBe(true);
  const leaving = leaveMic('7');
  expect(speakers()).toEqual([]);
  // This report still lists the user because the server hasn't processed the leave. It must not
  // put them back on the mic.
  await report([{ ...NOUR, idx: 0 }]);
  expect(speakers()).toEqual([]);
  expect(voice.capturing).toBe(false);
  await room.device.clock.advance(1400);
  await leaving;
  // The first request got no reply, so a second one has gone out within the 1,400 ms.
  expect(room.server.dataOf('MIC_LEAVE')).toHaveLength(2);

  await room.device.clock.advance(6000);
  // More than 7 s after leaving, the user is still filtered out of the reports because the server
  // hasn't confirmed the leave. Sara, in the same report, is shown.
  await report([SARA, NOUR], { queue: undefined });
  expect([voice.capturing, speakers()]).toEqual([false, ['Sara']]);
  room.server.answers.MIC_LEAVE = () => ['MIC_LEAVE_OK'];
  await room.device.clock.advance(6000);
  // The count is taken after a confirmed leave. If it is unchanged a minute later, the retries
  // have stopped.
  const told = room.server.dataOf('MIC_LEAVE').length;
  await room.device.clock.advance(60_000);
  expect(room.server.dataOf('MIC_LEAVE')).toHaveLength(told);
  // From here on, this is a new turn.
  await report([NOUR]);
  expect(voice.capturing).toBe(true);
});

test.each([
  ['the mic', [NOUR], []],
  ['a place in the queue', [SARA], [NOUR]],
])(
  '%s that the user gave up while offline is not restored, even after a reload',
  async (_, holders, queue) => {
    await room.beginStay();
    await report(holders, { queue });
    room.disconnect();
    // There is no connection, so the wish to leave has to be remembered across the reload and sent
    // after the next connect.
    await leaveMic('7');
    await room.device.clock.advance(1000);
    await room.reload();
    await room.connect();
    currentSession()!.joinedRoomNumber = '';
    await room.receive('ROOM_STATE', {
      roomNo: '7',
      members: [SARA, NOUR],
      mic: { holders, queue },
    });
    // A second report with the user is ignored too, and exactly one leave request has been sent by
    // then.
    await report([NOUR]);
    expect([voice.capturing, speakers()]).toEqual([false, []]);
    expect(room.server.dataOf('MIC_LEAVE')).toHaveLength(1);

    // After a report without the user, the next report that lists them starts a new turn.
    await report([SARA]);
    await report([NOUR]);
    expect(voice.capturing).toBe(true);
  },
);

describe('after a lost connection', () => {
  const ON_MIC = { ok: true, status: 'ON_MIC' };
  const QUEUED = { status: 'QUEUED' };
  // The body of `describe` runs while the tests are being collected, before `beforeEach`, so this
  // copies the settings the model has at that time.
  const SEATS = { ...model.room.settings, talkPolicy: 'fourSeats' } as const;

  /** Reconnects to a room with the speakers `holders`. Returns the mic requests that were sent immediately. */
  async function comeBack(
    holders: readonly JsonObject[],
    answer: JsonObject,
    refusals: string[] = [],
    soon = async () => {},
  ): Promise<readonly string[]> {
    room.disconnect();
    clearMicLists();
    await room.connect();
    currentSession()!.joinedRoomNumber = '';
    // Emptied in place, so that `asked` sees only what is sent after the reconnect.
    room.server.requests.length = 0;
    room.server.answers.MIC_REQUEST = () => {
      // Each request uses up one refusal code. Once the list is empty, `answer` is returned.
      const code = refusals.shift();
      return code ? ['ERR', { code }] : ['MIC_REQUEST_OK', answer];
    };
    room.server.answers.MIC_SEAT_CLAIM = () => ['MIC_SEAT_CLAIM_OK', answer];
    const members = [SARA, NOUR];
    await room.receive('ROOM_STATE', { roomNo: '7', members, mic: { holders, queue: [] } });
    // Taken before the clock moves, so it holds only the requests sent at once. Those delayed by
    // up to 3 s show up in a later call of `asked`.
    const first = asked();
    await soon();
    await room.device.clock.advance(3000);
    return first;
  }

  const asked = () =>
    room.server.requests.map(({ op }) => op).filter((op) => /^MIC_(REQUEST|SEAT|LEAVE)/.test(op));

  // The second row uses a room with seats, where Sara is already speaking. The user returns by
  // claiming a seat instead of requesting the mic.
  test.each<[string, Partial<RoomState>, absence: number, JsonObject[], JsonObject, string[]]>([
    ['the free mic', {}, 30_000, [], ON_MIC, ['MIC_REQUEST']],
    ['their seat', { settings: SEATS }, 0, [{ ...SARA, idx: 0 }], ON_MIC, ['MIC_SEAT_CLAIM']],
  ])(
    'a muted speaker gets %s back, and stays muted',
    async (_, state, absence, holders, answer, requests) => {
      Object.assign(model.room, state);
      await report([{ ...NOUR, idx: 2 }]);
      void muteOwnMic(true);
      await room.device.clock.advance(absence);
      expect(await comeBack(holders, answer)).toEqual(requests);
      // The list of requests is the same after 3 s, so one request was enough and nothing was
      // repeated.
      expect([asked(), voice.capturing, voice.inputMuted]).toEqual([requests, true, true]);
      expect(room.texts).not.toContain(en.mic_turn_lost);
    },
  );

  const ENDED = ['Microphone time ended'];
  // The absence lasts 30 s. A turn with 20 s left is over by then, while one with 40 s left still
  // has 10 s. `unlimited` overrides the 20 s, and 0 means that the time isn't known, not that it
  // has run out.
  test.each([
    ['has run out', 'disconnect', { remainingSec: 20 }, 'MIC_LEAVE', ENDED],
    ['has run out', 'reload', { remainingSec: 20 }, 'MIC_LEAVE', ENDED],
    ['is still running', 'reload', { remainingSec: 40 }, 'MIC_REQUEST', []],
    ['is unlimited', 'disconnect', { remainingSec: 20, unlimited: true }, 'MIC_REQUEST', []],
    ['is unknown', 'disconnect', { remainingSec: 0 }, 'MIC_REQUEST', []],
  ])(
    "if a speaker's time %s after a %s (%j), the app sends %s",
    async (_, way, time, request, texts) => {
      await room.beginStay();
      await report([{ ...NOUR, ...time }]);
      if (way === 'reload') await room.reload();
      else room.disconnect();
      await room.device.clock.advance(30_000);
      await comeBack([], ON_MIC);
      expect([asked(), voice.capturing]).toEqual([[request], request === 'MIC_REQUEST']);
      expect(room.texts).toEqual(texts);
    },
  );

  test('a speaker hears a sound when the room hears them again', async () => {
    await report([NOUR]);
    await room.device.clock.advance(5000);
    const { sounds } = room.device.phone;
    // Clears sounds from the first turn, so the expected one can only come from the return.
    sounds.length = 0;
    await comeBack([], ON_MIC);
    expect(sounds).toMatchObject([{ asset: 'waves/add.wav' }]);
  });

  test('a speaker who was offline for a long time is told that they have lost the mic', async () => {
    await report([NOUR]);
    room.disconnect();
    // After 150 s the place is given back instead of requested, whereas the 30 s absences above
    // still led to a request.
    await room.device.clock.advance(150_000);
    await comeBack([SARA], QUEUED);
    // Only the first request is compared, since an unanswered leave is sent again.
    expect([asked()[0], voice.capturing, room.texts]).toEqual([
      'MIC_LEAVE',
      false,
      [en.mic_turn_lost],
    ]);
    expect(model.room.ownTurn.stage).toBe('given back');
  });

  test('a speaker waits for the mic if somebody else has it, and speaks when their turn comes', async () => {
    await report([NOUR]);
    muteOwnMic(true);
    await comeBack([SARA], QUEUED);
    expect([room.texts, model.room.ownTurn.stage]).toEqual([[en.mic_turn_waits], 'waiting']);
    await report([SARA], { queue: [NOUR] });
    expect(voice.capturing).toBe(false);
    await report([NOUR]);
    // A single request covers the whole wait: the turn arrives through the queue, and the mute set
    // before the connection was lost still applies.
    expect([asked(), voice.capturing, voice.inputMuted]).toEqual([['MIC_REQUEST'], true, true]);
  });

  test('a speaker who briefly has to queue to get the mic back is heard again, even with the screen off', async () => {
    wantMic();
    await report([NOUR]);
    model.isAppInForeground = false;
    // The callback runs right after the room state and before the 3 s pass, so the queue lasts
    // only a moment. This counts as the old turn continuing, so there is neither the mute nor the
    // notification that a new turn in the background brings.
    await comeBack([SARA], QUEUED, [], async () => {
      await report([SARA], { queue: [NOUR] });
      await report([NOUR]);
    });
    expect([asked(), voice.capturing, room.texts]).toEqual([['MIC_REQUEST'], true, []]);
    expect([voice.inputMuted, room.device.notifications.shown]).toEqual([false, []]);
  });

  test.each([
    ['gets a place in the queue again', 0, 'MIC_REQUEST', []],
    [
      'is told after a long absence that they have lost their place',
      150_000,
      'MIC_LEAVE',
      [en.mic_place_lost],
    ],
  ])('a user who was waiting for the mic %s', async (_, absence, request, texts) => {
    await report([SARA], { queue: [NOUR] });
    room.disconnect();
    await room.device.clock.advance(absence);
    // Previous speakers can request the mic first.
    expect(await comeBack([SARA], QUEUED)).toEqual([]);
    expect([asked()[0], room.texts]).toEqual([request, texts]);
  });

  test('if the server is not ready yet, the app requests the mic again until the speaker has it back', async () => {
    await report([NOUR]);
    // Two refusals followed by a grant make three requests in total.
    await comeBack([], ON_MIC, ['SERVER_BUSY', 'NOT_IN_ROOM']);
    expect([asked(), voice.capturing]).toEqual([Array(3).fill('MIC_REQUEST'), true]);
    expect(room.texts).not.toContain(en.mic_turn_lost);
  });

  test('a speaker gets the mic back after a short time offline, however long they had already spoken', async () => {
    await comeBack([], ON_MIC);
    await report([NOUR]);
    // Ten minutes of speaking must not count as absence, which would otherwise exceed the limit.
    await room.device.clock.advance(600_000);
    await comeBack([], ON_MIC);
    expect([asked(), voice.capturing]).toEqual([['MIC_REQUEST'], true]);
    // A connection that may be lost already closes the microphone. The 150 s pass before
    // `comeBack` disconnects, so the absence has to be counted from this point.
    currentSession()!.isPossiblyLost = true;
    expect(voice.capturing).toBe(false);
    await room.device.clock.advance(150_000);
    await comeBack([], ON_MIC);
    expect([asked()[0], voice.capturing]).toEqual(['MIC_LEAVE', false]);
  });

  test.each([
    ['by the server', () => report([])],
    ['by the user, without a reply', async () => void leaveMic('7')],
  ])('does not resume a turn that was already over (ended %s)', async (_, end) => {
    // Starts from a reconnect, to show that nothing left over from it revives the turn that ends
    // below.
    await comeBack([], ON_MIC);
    await report([NOUR]);
    await end();
    await room.device.clock.advance(60_000);
    room.server.answers.MIC_LEAVE = () => ['MIC_LEAVE_OK'];
    await comeBack([], ON_MIC);
    expect([asked().includes('MIC_REQUEST'), voice.capturing, room.texts]).toEqual([
      false,
      false,
      [],
    ]);
  });
});

test('a user who gets the mic back right after losing it is heard after 5 s, since mic reports may be outdated', async () => {
  await report([NOUR]);
  stopOwnMic();
  // This report comes too soon after the stop to be believed for the user, but Sara is shown at
  // once. The user's entry is kept for later.
  await report([SARA, { ...NOUR, remainingSec: 60 }]);
  // Without a list of speakers, the report changes only the queue and must not discard the entry
  // that is being held back.
  await report([], { holders: undefined, queue: [OMAR] });
  expect([voice.capturing, speakers()]).toEqual([false, ['Sara']]);
  await room.device.clock.advance(5000);
  expect(voice.capturing).toBe(true);
  // The time left is counted from the arrival of the report: of the 60 s, 5 s have passed, so 55 s
  // remain.
  expect(micSpeakers()[1]?.endsAt).toBe(room.device.clock.now() + 55_000);
  expect(places()).toEqual([
    ['Sara', 1],
    ['Nour', -1],
    ['Omar', 2],
  ]);
});

test('a mic report that arrives before the reply to a new request is applied after the reply', async () => {
  room.server.answers.MIC_LEAVE = () => ['MIC_LEAVE_OK'];
  // The user has just left, so a report that lists them is doubtful until the new request is
  // answered.
  await answered(leaveMic('7'));
  const request = requestMic('7');
  await report([NOUR]);
  expect(speakers()).toEqual([]);
  const { rid } = room.server.requests.find(({ op }) => op === 'MIC_REQUEST')!;
  room.server.send(new Envelope('MIC_REQUEST_OK', { rid, data: { status: 'ON_MIC' } }));
  expect(await answered(request)).toMatchObject({ status: 'done' });
  await room.device.clock.advance(10_000);
  // No further report is sent after the reply, so the user appears as a speaker only because the
  // earlier one was kept.
  expect([voice.capturing, speakers()]).toEqual([true, ['Nour']]);
});

test('while offline, the user cannot request the mic, but can leave it', async () => {
  await report([NOUR]);
  room.disconnect();
  expect(await requestMic('7')).toEqual({ status: 'notConnected' });
  await leaveMic('7');
  expect(speakers()).toEqual([]);
});

// In the second row the user has neither queued nor asked, so the turn comes without any step of
// theirs.
test.each([
  ['from the queue', async () => report([SARA], { queue: [NOUR] })],
  ['from a moderator', async () => {}],
])(
  'a user who gets the mic %s while in the background is muted, and sees a notification during their turn',
  async (_, wait) => {
    const { clock, notifications } = room.device;
    const shown = ['You are on mic now'];
    await wait();
    model.isAppInForeground = false;
    await report([NOUR]);
    expect([voice.capturing, voice.inputMuted, notifications.tray]).toEqual([true, true, shown]);
    model.isAppInForeground = true;
    await clock.advance(0);
    // Returning to the app removes the notification but doesn't unmute; only the user's own action
    // below does.
    expect([voice.inputMuted, notifications.tray]).toEqual([true, []]);
    muteOwnMic(false);

    await report([]);
    model.isAppInForeground = false;
    await report([NOUR]);
    // Having unmuted during the first turn doesn't carry over: a new turn in the background starts
    // muted again.
    expect([voice.inputMuted, notifications.tray]).toEqual([true, shown]);
    await report([]);
    expect(notifications.tray).toEqual([]);
  },
);

test('limits seat numbers to the range from 1 to 4', async () => {
  // Not awaited, because no answer is set for seat claims. Only the number that is sent matters: 9
  // becomes 4 and 0 becomes 1.
  void takeSeat('7', 9);
  void takeSeat('7', 0);
  await room.device.clock.advance(0);
  expect(room.server.dataOf('MIC_SEAT_CLAIM').map((data) => data?.slot)).toEqual([4, 1]);
});

test.each([
  [
    'microphone',
    'mic_self_mute',
    muteOwnMic,
    () => [voice.inputMuted, model.room.isOwnMicMuted],
    // Only the user can unmute it.
    true,
  ],
  ['sound', 'output_mute', muteRoomSound, () => [voice.outputMuted, model.room.soundMuted], false],
] as const)(
  'an outdated message does not unmute the %s if the user has just muted it',
  async (_, action, mute, read, isMutedForGood) => {
    wantMic();
    await report([NOUR]);
    const echo = (value: boolean) =>
      room.receive('ROOM_SELF_STATE_EVENT', { nameId: 5, action, value });
    void mute(true);
    // The request is still unanswered, so this value may describe the state before the mute and is
    // ignored.
    await echo(false);
    expect(read()).toEqual([true, true]);
    const { rid } = room.server.requests.at(-1)!;
    room.server.send(new Envelope('ROOM_SELF_STATE_OK', { rid }));
    // The reply doesn't end the protection at once, since an older event may still be on its way.
    await echo(false);
    expect(read()).toEqual([true, true]);

    await room.device.clock.advance(2000);
    await echo(false);
    // After 2 s the event is accepted for the sound, which is unmuted. The microphone remains
    // muted.
    expect(read()).toEqual([isMutedForGood, isMutedForGood]);
  },
);

test('an outdated message does not mute the microphone if the user has just unmuted it', async () => {
  wantMic();
  await report([NOUR]);
  muteOwnMic(true);
  // Lets the time around the first mute pass, so that only the recent unmuting can be the reason
  // why the event is ignored.
  await room.device.clock.advance(2000);
  muteOwnMic(false);
  await room.receive('ROOM_SELF_STATE_EVENT', { nameId: 5, action: 'mic_self_mute', value: true });
  expect([voice.capturing, voice.inputMuted]).toEqual([true, false]);
});

test('a member list can mute the microphone', async () => {
  room.server.answers.ROOM_SELF_STATE = () => ['ROOM_SELF_STATE_OK'];
  wantMic();
  await report([NOUR]);
  expect(voice.inputMuted).toBe(false);
  await room.device.clock.advance(12_000 + 2000);
  // The server may mute the microphone through a member list, but the opposite direction is
  // closed, as the next test shows.
  await room.receive('PRESENCE_STATE', { members: [{ ...NOUR, micSelfMuted: true }] });
  expect([voice.capturing, voice.inputMuted]).toEqual([true, true]);
});

test('a member list never unmutes the microphone or the sound of the room', async () => {
  await report([NOUR]);
  muteOwnMic(true);
  muteRoomSound(true);
  await room.device.clock.advance(12_000 + 2000);
  const told = { ...NOUR, micSelfMuted: false, outputMuted: false };
  await room.receive('PRESENCE_STATE', { members: [told] });
  // The user's own entry must keep both mutes as well, or the member list would contradict the
  // actual state.
  expect(model.room.members.find(5)).toMatchObject({ micSelfMuted: true, outputMuted: true });
  expect(model.room.isOwnMicMuted).toBe(true);
});

// A turn nobody asked for starts unmuted only if it comes soon after the user left: 4 s is soon
// enough, 10 s isn't. In the last row, the empty report further down ends the turn.
test.each([
  ['just after leaving it', 4000, false, () => answered(leaveMic('7'))],
  ['a while after leaving it', 10_000, true, () => answered(leaveMic('7'))],
  ['a while after it was taken from them', 10_000, true, async () => stopOwnMic()],
  ['a while after their turn ended', 10_000, true, async () => {}],
])(
  'a user who gets the mic without requesting it %s (%i ms) is muted: %j',
  async (_, pause, muted, end) => {
    room.server.answers.MIC_REQUEST = () => ['MIC_REQUEST_OK', { status: 'ON_MIC' }];
    room.server.answers.MIC_LEAVE = () => ['MIC_LEAVE_OK'];
    await answered(requestMic('7'));
    await report([NOUR]);
    // The requested turn is unmuted, which shows that a mute in the second turn is new.
    expect([voice.capturing, voice.inputMuted]).toEqual([true, false]);
    await end();
    await report([]);
    await room.device.clock.advance(pause);
    await report([NOUR]);
    expect([voice.capturing, voice.inputMuted]).toEqual([true, muted]);
  },
);
