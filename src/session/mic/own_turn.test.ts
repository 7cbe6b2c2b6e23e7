/*
 * Tests the user's mic turn in two ways. A table passes single events to the pure function
 * `nextTurn` and compares the turn that comes out. A simulation then plays random sequences of
 * user actions, server messages, elapsed time and reconnections against a `TestRoom` with a
 * `FakeVoice`, while `wantsToSpeak` and `isUsed` track what the user can expect. After each step,
 * an open microphone must agree with those two flags. The random numbers come from fixed seeds, so
 * a failing sequence can be replayed.
 */
import { expect, test } from 'vitest';
import { INSIDE } from '../../model/join_state';
import { hasPlace, NO_TURN, type OwnTurn } from '../../model/mic';
import { model } from '../../model/model';
import { currentSession } from '../room_session';
import { addMember, TestRoom } from '../testing';
import { applyCalledMember, muteOwnMic } from './mic_mutes';
import { leaveMic, requestMic } from './mic_requests';
import { clearMicLists } from './mic_state';
import { nextTurn, type TurnContext, type TurnEvent } from './own_turn';
import { setRoomVoiceFactory } from './room_voice';
import { FakeVoice } from './testing';

const NOW = 1_000_000;
/**
 * The default circumstances for the table. A row overrides only the fields that matter to it.
 */
const MOMENT: TurnContext = { now: NOW, connection: 'this', isInCall: false, isInForeground: true };

const ASKED: OwnTurn = { stage: 'asked', muted: null, doubtfulUntil: 0, at: NOW };
const GIVEN_BACK: OwnTurn = { ...ASKED, stage: 'given back' };
/**
 * Until `doubtfulUntil`, a report that contradicts the user's last action counts as possibly
 * outdated.
 */
const LEFT: OwnTurn = { ...ASKED, stage: 'off', doubtfulUntil: NOW + 1000 };
const PLACE = { ...ASKED, seat: 2, connection: 'this' };
const SPEAKING: OwnTurn = { ...PLACE, stage: 'speaking', endsAt: null };
const WAITING: OwnTurn = { ...PLACE, stage: 'waiting', seat: 0 };
/**
 * The limit is exclusive: a report without the user is ignored at `NOW`, but ends the turn at
 * exactly `NOW + 1000`.
 */
const GRANTED: OwnTurn = { ...SPEAKING, doubtfulUntil: NOW + 1000 };
/** A turn that is restored after a reload has the fields for every stage. */
const KEPT: OwnTurn = { ...WAITING, stage: 'off' };
/**
 * The turn counts as interrupted because its connection differs from the one in `MOMENT`. The mute
 * shows that resuming the turn doesn't open the microphone.
 */
const LOST: OwnTurn = { ...SPEAKING, muted: 'by the user', connection: 'last' };

const speakingUntil = (endsAt: number): OwnTurn => ({ ...PLACE, stage: 'speaking', endsAt });

/**
 * Builds a mic report. Seat 2 matches `PLACE`, so a speaking report leads to exactly `SPEAKING`.
 * `isWhole` is false for a report that has no list of speakers and so can't prove that the user is
 * absent.
 */
const told = (place: 'speaking' | 'waiting' | 'none', isWhole = true): TurnEvent => ({
  type: 'reported',
  place,
  seat: place === 'speaking' ? 2 : 0,
  endsAt: null,
  isWhole,
});

// Each row holds the name, the turn before, the event, the overrides of `MOMENT` and the fields
// expected afterwards.
test.each<[string, OwnTurn, TurnEvent, Partial<TurnContext>, Partial<OwnTurn>]>([
  [
    'a user who has requested the mic is heard as soon as they get it',
    ASKED,
    told('speaking'),
    {},
    SPEAKING,
  ],
  [
    'a turn that begins during a private call is muted',
    ASKED,
    told('speaking'),
    { isInCall: true },
    { muted: 'in a call' },
  ],
  [
    'a turn that begins while the app is in the background is muted',
    WAITING,
    told('speaking'),
    { isInForeground: false },
    { muted: 'at first' },
  ],
  [
    'a turn that the user has not requested is muted',
    NO_TURN,
    told('speaking'),
    {},
    { stage: 'speaking', muted: 'at first' },
  ],
  [
    'a speaker is still heard while the app is in the background',
    SPEAKING,
    told('speaking'),
    { isInForeground: false },
    SPEAKING,
  ],
  [
    'a user who is off the mic can request it',
    KEPT,
    { type: 'asked' },
    {},
    { stage: 'asked', muted: null },
  ],
  [
    'a turn continues unchanged after a lost connection',
    LOST,
    told('speaking'),
    {},
    { ...LOST, connection: 'this' },
  ],
  [
    'requesting the mic again does not change a turn that was interrupted by a lost connection',
    LOST,
    { type: 'asked' },
    {},
    LOST,
  ],
  [
    'a mic report without the user does not end a turn that was interrupted by a lost connection',
    LOST,
    told('none'),
    {},
    LOST,
  ],
  [
    'a mic report with the user in the queue does not end a turn that was interrupted by a lost connection',
    LOST,
    told('waiting'),
    {},
    LOST,
  ],
  ['a mic report without the user ends their turn', SPEAKING, told('none'), {}, { stage: 'off' }],
  [
    'a mic report without the user does not end a turn that was granted just before',
    GRANTED,
    told('none'),
    {},
    GRANTED,
  ],
  [
    'a mic report without the user ends a turn that was granted longer ago',
    GRANTED,
    told('none'),
    { now: NOW + 1000 },
    { stage: 'off' },
  ],
  [
    'a mic report without the user ends a turn that was granted before the clock was set back',
    GRANTED,
    told('none'),
    { now: NOW - 60_000 },
    { stage: 'off' },
  ],
  [
    'a user who has just left the mic does not get it back because of an older mic report',
    LEFT,
    told('speaking'),
    {},
    LEFT,
  ],
  [
    'a mic report without the user confirms that they have left the mic',
    LEFT,
    told('none'),
    {},
    { doubtfulUntil: 0 },
  ],
  [
    'an incomplete mic report does not confirm that the user has left the mic',
    LEFT,
    told('none', false),
    {},
    LEFT,
  ],
  [
    'an outdated mic report does not restart the turn of a user who is just giving the mic back',
    GIVEN_BACK,
    told('speaking'),
    {},
    GIVEN_BACK,
  ],
  [
    'a mic request that is granted late does not restart the turn of a user who is just giving the mic back',
    GIVEN_BACK,
    { type: 'granted', seat: 1 },
    {},
    GIVEN_BACK,
  ],
  [
    'a turn is over once the server has confirmed that the user gave the mic back',
    GIVEN_BACK,
    { type: 'leave confirmed' },
    {},
    { stage: 'off' },
  ],
  [
    'a turn keeps its end time until that time has passed',
    speakingUntil(NOW),
    { type: 'still present' },
    {},
    { endsAt: NOW },
  ],
  [
    'a turn loses its end time if the user can still speak afterwards',
    speakingUntil(NOW - 1),
    { type: 'still present' },
    {},
    { endsAt: null },
  ],
  [
    'a mic report without the user confirms that they gave the mic back',
    GIVEN_BACK,
    told('none'),
    {},
    { stage: 'off' },
  ],
])('%s', (_, before, event, moment, after) => {
  // Only the fields that a row lists are compared. Rows that expect no change therefore give the
  // whole turn.
  expect(nextTurn(before, event, { ...MOMENT, ...moment })).toMatchObject(after);
});

/** Generates pseudorandom numbers from 0 to below 1, the same ones for the same seed. */
function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    // Seed 1 gives 1,103,527,590 as the first state, which is below 2 ** 31, and so returns about
    // 0.514.
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return state / 2 ** 31;
  };
}

const NOUR = { nameId: 5, nickname: 'Nour' };
const SARA = { nameId: 6, nickname: 'Sara' };

test('no sequence of events lets the room hear a user who does not expect it', async () => {
  // Reassigned whenever the factory runs, so that `isHeard` looks at the latest voice and not at
  // one that has been replaced.
  let voice = new FakeVoice();
  setRoomVoiceFactory(() => {
    voice = new FakeVoice();
    return voice;
  });
  for (let seed = 1; seed <= 150; seed++) {
    const random = randomNumbers(seed);
    // The random number stays below 1, so the index stays below the length. The list must not be
    // empty.
    const oneOf = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]!;
    const room = new TestRoom();
    await room.beginStay();
    await room.connect();
    addMember(NOUR.nameId, NOUR.nickname);
    model.room.joinState = INSIDE;

    /** Whether the user last chose to be heard. */
    let wantsToSpeak = false;
    /** Whether the room has heard them since before they left the app or began a private call. */
    let isUsed = false;
    const isHeard = () => voice.capturing && !voice.inputMuted;

    // An undefined list leaves the earlier one in place, whereas an empty list says that nobody is
    // there. The lists are drawn independently, so Nour can be in both.
    const places = () => ({
      holders: oneOf([[], [NOUR], [SARA], [SARA, NOUR], undefined]),
      queue: oneOf([[], [NOUR], undefined]),
    });
    const answers = [
      ['MIC_REQUEST_OK', { status: 'ON_MIC' }],
      ['MIC_REQUEST_OK', { status: 'QUEUED' }],
      ['ERR', { code: 'MIC_FULL' }],
    ] as const;
    const happenings: Readonly<Record<string, () => unknown>> = {
      report: () => room.receive('MIC_STATE', places()),
      'report again': () => room.receive('MIC_STATE', places()),
      'member list': () => {
        const members = [SARA, { ...NOUR, micSelfMuted: oneOf([true, false]) }];
        return room.receive('PRESENCE_STATE', { members });
      },
      'told mute': () => {
        // This isn't the user's own choice, so `wantsToSpeak` stays as it is. A reported unmute
        // must not make a muted user heard.
        const event = { nameId: 5, action: 'mic_self_mute', value: oneOf([true, false]) };
        return room.receive('ROOM_SELF_STATE_EVENT', event);
      },
      pull: () => room.receive('ROOM_MOD_EVENT', { action: 'mic_pull', targetNameId: 5 }),
      time: () => room.device.clock.advance(oneOf([100, 2000, 7000, 130_000])),
      ask: () => {
        // A request doesn't change a turn that the user already has, including its mute, so it
        // must not change `wantsToSpeak` either.
        if (hasPlace(model.room.ownTurn)) return;
        const answer = oneOf(answers);
        room.server.answers.MIC_REQUEST = () => [...answer];
        wantsToSpeak = answer[0] !== 'ERR';
        void requestMic('7');
      },
      leave: () => {
        room.server.answers.MIC_LEAVE = oneOf([() => ['MIC_LEAVE_OK'], () => null]);
        void leaveMic('7');
        // Checked without waiting for the server, since `leaveMic` has to close the microphone
        // before its first await.
        expect(isHeard()).toBe(false);
      },
      mute: () => {
        if (!model.room.isOnMic) return;
        wantsToSpeak = oneOf([true, false]);
        // Unmuting counts as awareness even during a call or in the background, since the user has
        // just chosen it.
        isUsed ||= wantsToSpeak;
        muteOwnMic(!wantsToSpeak);
      },
      call: () => {
        const callee = oneOf([0, 6]);
        // Has to run before `applyCalledMember`, which overwrites `calledMember`. A call that
        // begins on the mic mutes the user, so `wantsToSpeak` becomes false and stays so after the
        // call. Off the mic, an earlier wish to speak remains.
        if (callee !== 0 && model.room.calledMember === 0) wantsToSpeak &&= !model.room.isOnMic;
        applyCalledMember(callee);
      },
      look: () => {
        model.isAppInForeground = oneOf([true, false]);
      },
      cut: async () => {
        room.disconnect();
        await room.device.clock.advance(oneOf([0, 5000, 130_000]));
        await comeBack();
      },
      reload: async () => {
        await room.reload();
        await comeBack();
      },
    };
    const comeBack = async () => {
      // Mirrors a new connection: the old lists are dropped first, then the room state brings new
      // random ones, which may disagree with the turn that the user had.
      clearMicLists();
      await room.connect();
      currentSession()!.joinedRoomNumber = '';
      const state = { roomNo: '7', members: [SARA, NOUR], mic: places() };
      await room.receive('ROOM_STATE', state);
    };

    const story: string[] = [];
    for (let step = 0; step < 25; step++) {
      // With seed 1, the first number, 0.514, times 13 names gives index 6, which is `ask`.
      const name = oneOf(Object.keys(happenings));
      story.push(name);
      await happenings[name]!();
      // Requests to take or leave the mic aren't awaited above, so their pending work gets a
      // chance to run here without time passing.
      await room.device.clock.advance(0);
      const isElsewhere = model.room.calledMember !== 0 || !model.isAppInForeground;
      // Once heard in the foreground outside a call, the user stays aware of it until they are off
      // the mic. A speaker who then switches to another app may still be heard, but a turn that
      // begins there must be muted.
      isUsed = model.room.isOnMic && (isUsed || (isHeard() && !isElsewhere));
      const isKnown = wantsToSpeak && (isUsed || !isElsewhere);
      // The check goes one way only: being muted unexpectedly is no failure. The message names the
      // seed and the steps so far.
      if (isHeard()) expect(isKnown, `${seed}: ${story.join(', ')}`).toBe(true);
    }
    room.disconnect();
  }
});
