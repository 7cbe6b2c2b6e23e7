import { expect, test } from 'vitest';
import { INSIDE } from '../../model/join_state';
import { hasPlace, NO_TURN, type OwnTurn } from '../../model/mic';
import { model } from '../../model/model';
import { currentSession } from '../room_session';
import { addMember, TestRoom } from '../testing';
import { applyPrivateTalk, muteOwnMic } from './mic_mutes';
import { leaveMic, requestMic } from './mic_requests';
import { forgetMicReports } from './mic_state';
import { type Moment, type TurnEvent, turnAfter } from './own_turn';
import { setRoomVoiceFactory } from './room_voice';
import { FakeVoice } from './testing';

const NOW = 1_000_000;
const MOMENT: Moment = { now: NOW, connection: 'this', isAlone: false, isSeen: true };

const ASKED: OwnTurn = { stage: 'asked', muted: null, doubtfulUntil: 0, at: NOW };
const GIVEN_BACK: OwnTurn = { ...ASKED, stage: 'given back' };
const LEFT: OwnTurn = { ...ASKED, stage: 'off', doubtfulUntil: NOW + 1000 };
const PLACE = { ...ASKED, seat: 2, connection: 'this' };
const SPEAKING: OwnTurn = { ...PLACE, stage: 'speaking', endsAt: null };
const WAITING: OwnTurn = { ...PLACE, stage: 'waiting', seat: 0 };
const GRANTED: OwnTurn = { ...SPEAKING, doubtfulUntil: NOW + 1000 };
/** What is kept over a reload comes back with the fields of every stage. */
const KEPT: OwnTurn = { ...WAITING, stage: 'off' };
const LOST: OwnTurn = { ...SPEAKING, muted: 'by the user', connection: 'last' };

const speakingUntil = (endsAt: number): OwnTurn => ({ ...PLACE, stage: 'speaking', endsAt });

const told = (place: 'speaking' | 'waiting' | 'none', isWhole = true): TurnEvent => ({
  type: 'reported',
  place,
  seat: place === 'speaking' ? 2 : 0,
  endsAt: null,
  isWhole,
});

test.each<[string, OwnTurn, TurnEvent, Partial<Moment>, Partial<OwnTurn>]>([
  ['who has asked is heard', ASKED, told('speaking'), {}, SPEAKING],
  ['but not out of a call', ASKED, told('speaking'), { isAlone: true }, { muted: 'in a call' }],
  ['nor unseen', WAITING, told('speaking'), { isSeen: false }, { muted: 'at first' }],
  [
    'nor who has not asked',
    NO_TURN,
    told('speaking'),
    {},
    { stage: 'speaking', muted: 'at first' },
  ],
  ['who speaks goes on unseen', SPEAKING, told('speaking'), { isSeen: false }, SPEAKING],
  ['who is off can ask', KEPT, { type: 'asked' }, {}, { stage: 'asked', muted: null }],
  ['a lost turn is as it was', LOST, told('speaking'), {}, { ...LOST, connection: 'this' }],
  ['also when they ask for it', LOST, { type: 'asked' }, {}, LOST],
  ['and outlasts reports without it', LOST, told('none'), {}, LOST],
  ['and a place in the queue', LOST, told('waiting'), {}, LOST],
  ['a report ends a turn', SPEAKING, told('none'), {}, { stage: 'off' }],
  ['unless it is older than the grant', GRANTED, told('none'), {}, GRANTED],
  ['not for long', GRANTED, told('none'), { now: NOW + 1000 }, { stage: 'off' }],
  ['nor is the clock trusted', GRANTED, told('none'), { now: NOW - 60_000 }, { stage: 'off' }],
  ['who has left stays off', LEFT, told('speaking'), {}, LEFT],
  ['until a report says so', LEFT, told('none'), {}, { doubtfulUntil: 0 }],
  ['a part of one says nothing', LEFT, told('none', false), {}, LEFT],
  ['what was given back stays so', GIVEN_BACK, told('speaking'), {}, GIVEN_BACK],
  ['also against a late grant', GIVEN_BACK, { type: 'granted', seat: 1 }, {}, GIVEN_BACK],
  ['until the server has heard', GIVEN_BACK, { type: 'heard' }, {}, { stage: 'off' }],
  ['a told end holds', speakingUntil(NOW), { type: 'noted' }, {}, { endsAt: NOW }],
  ['not for who speaks beyond it', speakingUntil(NOW - 1), { type: 'noted' }, {}, { endsAt: null }],
  ['by its report, too', GIVEN_BACK, told('none'), {}, { stage: 'off' }],
])('%s', (_, before, event, moment, after) => {
  expect(turnAfter(before, event, { ...MOMENT, ...moment })).toMatchObject(after);
});

/** The same numbers for each seed, from 0 to below 1. */
function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return state / 2 ** 31;
  };
}

const NOUR = { nameId: 5, nickname: 'Nour' };
const SARA = { nameId: 6, nickname: 'Sara' };

test('whatever happens in whatever order, nobody is heard who does not know it', async () => {
  let voice = new FakeVoice();
  setRoomVoiceFactory(() => {
    voice = new FakeVoice();
    return voice;
  });
  for (let seed = 1; seed <= 150; seed++) {
    const random = randomNumbers(seed);
    const oneOf = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]!;
    const room = new TestRoom();
    await room.keepStay();
    await room.connect();
    addMember(NOUR.nameId, NOUR.nickname);
    model.room.joinState = INSIDE;

    /** The user's last word about being heard. */
    let wantsToSpeak = false;
    /** Whether the room hears them since before they looked away, or talked with somebody alone. */
    let isUsed = false;
    const isHeard = () => voice.capturing && !voice.inputMuted;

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
        const event = { nameId: 5, action: 'mic_self_mute', value: oneOf([true, false]) };
        return room.receive('ROOM_SELF_STATE_EVENT', event);
      },
      pull: () => room.receive('ROOM_MOD_EVENT', { action: 'mic_pull', targetNameId: 5 }),
      time: () => room.device.clock.advance(oneOf([100, 2000, 7000, 130_000])),
      ask: () => {
        if (hasPlace(model.room.ownTurn)) return;
        const answer = oneOf(answers);
        room.server.answers.MIC_REQUEST = () => [...answer];
        wantsToSpeak = answer[0] !== 'ERR';
        void requestMic('7');
      },
      leave: () => {
        room.server.answers.MIC_LEAVE = oneOf([() => ['MIC_LEAVE_OK'], () => null]);
        void leaveMic('7');
        expect(isHeard()).toBe(false);
      },
      mute: () => {
        if (!model.room.isOnMic) return;
        wantsToSpeak = oneOf([true, false]);
        isUsed ||= wantsToSpeak;
        muteOwnMic(!wantsToSpeak);
      },
      call: () => {
        const callee = oneOf([0, 6]);
        if (callee !== 0 && model.room.calledMember === 0) wantsToSpeak &&= !model.room.isOnMic;
        applyPrivateTalk(callee);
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
      forgetMicReports();
      await room.connect();
      currentSession()!.joinedRoomNumber = '';
      const state = { roomNo: '7', members: [SARA, NOUR], mic: places() };
      await room.receive('ROOM_STATE', state);
    };

    const story: string[] = [];
    for (let step = 0; step < 25; step++) {
      const name = oneOf(Object.keys(happenings));
      story.push(name);
      await happenings[name]!();
      await room.device.clock.advance(0);
      const isElsewhere = model.room.calledMember !== 0 || !model.isAppInForeground;
      isUsed = model.room.isOnMic && (isUsed || (isHeard() && !isElsewhere));
      const isKnown = wantsToSpeak && (isUsed || !isElsewhere);
      if (isHeard()) expect(isKnown, `${seed}: ${story.join(', ')}`).toBe(true);
    }
    room.disconnect();
  }
});
