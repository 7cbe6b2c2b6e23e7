/*
 * Checks which status text `ownAudibility` picks when a mute, a call and a lost or waiting
 * connection coincide. Each row writes its state straight into the shared `model.room` after a
 * fresh `TestRoom` has connected, so no mic report is needed.
 */
import { beforeEach, expect, test } from 'vitest';
import type { TranslationKey } from '../../i18n/translations';
import { cutOff, INSIDE, type JoinState } from '../../model/join_state';
import type { MicMute } from '../../model/mic';
import { model } from '../../model/model';
import { currentSession } from '../room_session';
import { TestRoom } from '../testing';
import { ownAudibility } from './audibility';
import { setRoomVoiceFactory } from './room_voice';
import { FakeVoice, lostTurn } from './testing';

const CUT_OFF = cutOff(INSIDE);
const AT_DOOR = cutOff({ kind: 'at the door', message: '', isReturning: true });

beforeEach(async () => {
  setRoomVoiceFactory(() => new FakeVoice());
  await new TestRoom().connect();
});

test.each<[MicMute | null, 'in a call' | 'without a call', JoinState, TranslationKey]>([
  [null, 'without a call', INSIDE, 'you_are_on_mic'],
  [null, 'without a call', CUT_OFF, 'mic_cut_off'],
  [null, 'without a call', AT_DOOR, 'waiting_approval_title'],
  // The lost connection is shown rather than the mute, since unmuting would not help.
  ['by the user', 'without a call', CUT_OFF, 'mic_cut_off'],
  ['in a call', 'in a call', INSIDE, 'mic_muted_in_call'],
  // The other person in the call still hears the user.
  ['in a call', 'in a call', CUT_OFF, 'mic_muted_in_call'],
  ['in a call', 'without a call', INSIDE, 'mic_self_muted_state'],
])(
  'the mic status tells speakers whether they are heard: with the mute %j, %s and in the state %j it is %s',
  (muted, call, joinState, words) => {
    // Only the `INSIDE` rows give the turn the id of the current session. The others name a
    // different connection, so the turn doesn't belong to this session.
    const connection = joinState === INSIDE ? (currentSession()?.id ?? '') : 'the last one';
    // Any id other than 0 means a call. Without one, the mute "in a call" falls back to the text
    // for a mute by the user, as the last row expects.
    Object.assign(model.room, { joinState, calledMember: call === 'in a call' ? 8 : 0 });
    model.room.ownTurn = { ...lostTurn(muted), connection };
    expect(ownAudibility()?.textKey).toBe(words);
  },
);
