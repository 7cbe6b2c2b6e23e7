/*
 * Checks that the room doesn't overhear a private call while the user also holds a mic in the
 * room. The tests combine mic reports from the server with calls, and then ask isHeard() whether
 * the fake voice connection carries sound to the room. Capturing and muting are separate: during a
 * call the voice connection keeps capturing but its input is muted. The rule behind most cases is
 * that a call mutes the user for the room, and that its end alone doesn't unmute them.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { INSIDE } from '../../model/join_state';
import { model } from '../../model/model';
import { muteOwnMic } from '../mic/mic_mutes';
import { leaveMic, requestMic } from '../mic/mic_requests';
import { setRoomVoiceFactory } from '../mic/room_voice';
import { FakeVoice, wantMic } from '../mic/testing';
import { currentSession } from '../room_session';
import { addMember, TestRoom } from '../testing';
import { syncCallAfterReconnect } from './call_lifecycle';
import { acceptCall, endCall } from './calls';
import { currentCall } from './current_call';

const NOUR = { nameId: 5, nickname: 'Nour' };

let room: TestRoom;
let voice: FakeVoice;

beforeEach(async () => {
  // Keeps the most recently created voice connection in `voice`, so that the helpers look at the
  // current one after a reload has created another.
  setRoomVoiceFactory(() => {
    voice = new FakeVoice();
    return voice;
  });
  room = new TestRoom();
  model.room.joinState = INSIDE;
  wantMic();
  await room.connect();
  addMember(NOUR.nameId, NOUR.nickname);
  addMember(8, 'Sara');
  for (const op of ['CALL_ACCEPT', 'CALL_END', 'ROOM_SELF_STATE', 'MIC_LEAVE']) {
    room.server.answers[op] = () => [`${op}_OK`];
  }
});

afterEach(() => {
  currentCall.end();
  currentCall.lastCall = null;
  room.disconnect();
});

/**
 * Sends the complete list of mic holders, so calling it without arguments takes the mic away from
 * everybody.
 */
const report = (...holders: object[]) => room.receive('MIC_STATE', { holders, queue: [] });

async function talk(callId = 'c1'): Promise<void> {
  const from = { nameId: 8, nickname: 'Sara' };
  await room.receive('CALL_RING', { callId, from, media: 'audio' });
  await acceptCall();
}

/** Whether the room can hear the user. Also checks that the server and the model agree. */
function isHeard(): boolean {
  // Takes the last state that was sent. A test must therefore have caused at least one mute or
  // unmute message before it calls isHeard(), or the check below fails.
  const sentState = room.server.dataOf('ROOM_SELF_STATE').at(-1);
  expect(sentState).toMatchObject({ action: 'mic_self_mute', value: voice.inputMuted });
  expect(model.room.isOwnMicMuted).toBe(voice.inputMuted);
  return voice.capturing && !voice.inputMuted;
}

test('during a call the room does not hear the user, unless they unmute the microphone for the room', async () => {
  await report(NOUR);
  expect(isHeard()).toBe(true);
  await talk();
  expect([voice.capturing, isHeard()]).toEqual([true, false]);
  // The server repeats that the user is muted, which must not count as their own choice.
  await room.device.clock.advance(5000);
  await room.receive('PRESENCE_STATE', { members: [{ ...NOUR, micSelfMuted: true }] });

  // This is the user's own decision to speak to the room during the call. It outlasts the call, so
  // they are still heard after endCall().
  await muteOwnMic(false);
  expect(isHeard()).toBe(true);
  await endCall();
  expect(isHeard()).toBe(true);
});

// The wait of 71 seconds is just longer than the 70 seconds after which a call without a
// connection is given up.
test.each([
  ['the other side hangs up', () => room.receive('CALL_EVENT', { callId: 'c1', type: 'ended' })],
  ['no connection is established', () => room.device.clock.advance(71_000)],
])(
  'after a call the microphone stays muted for the room until the user unmutes it: %s',
  async (_how, end) => {
    await report(NOUR);
    await talk();
    expect(isHeard()).toBe(false);
    await end();
    expect([currentCall.phase, isHeard()]).toEqual(['idle', false]);
    await muteOwnMic(false);
    expect(isHeard()).toBe(true);
  },
);

// The refused call is over at once, but the mute stays. Lifting it here would put the user on air
// without any action of their own.
test('a call that could not be accepted does not unmute the microphone', async () => {
  await report(NOUR);
  room.server.answers.CALL_ACCEPT = () => ['ERR', { code: 'BUSY' }];
  await talk();
  expect([currentCall.phase, isHeard()]).toEqual(['idle', false]);
});

test('a call that ends while the connection is lost does not unmute the microphone', async () => {
  await report(NOUR);
  await talk();
  room.disconnect();
  await endCall();
  // Reads the model directly, because isHeard() also compares the last state sent to the server,
  // and there is no connection to send one.
  expect(model.room.isOwnMicMuted).toBe(true);
});

test('a user who gets the mic during a call is muted for the room, even if they had unmuted an earlier turn', async () => {
  await talk();
  await report(NOUR);
  expect([voice.capturing, isHeard()]).toEqual([true, false]);
  // Unmuting applies to this turn at the mic only. After the user has left and gets the mic again
  // in the same call, they start muted once more.
  await muteOwnMic(false);
  await leaveMic('7');
  await report();
  room.server.answers.MIC_REQUEST = () => ['MIC_REQUEST_OK', { status: 'ON_MIC' }];
  await requestMic('7');
  expect([voice.capturing, isHeard()]).toEqual([true, false]);
});

test('the room does not hear a call that continues after a reload', async () => {
  await room.beginStay();
  await report(NOUR);
  await talk();
  await room.device.clock.advance(300);
  await room.reload(() => {
    currentCall.end();
    currentCall.lastCall = null;
  });
  await room.connect();
  model.room.joinState = INSIDE;
  syncCallAfterReconnect(currentSession()!);
  await report(NOUR);
  expect([voice.capturing, isHeard()]).toEqual([true, false]);
  const event = { callId: 'c1', fromNameId: 8, toNameId: 5 };
  await room.receive('CALL_EVENT', { ...event, type: 'resumed' });
  // Longer than the 8 seconds after which syncCallAfterReconnect() checks whether the server still
  // knows the call. The resumed event has arrived by then, so the call goes on and the mute for
  // the room remains.
  await room.device.clock.advance(10_000);
  expect([currentCall.phase, isHeard()]).toEqual(['connecting', false]);
});

test.each([{ byForce: false }, { byForce: true }])(
  'a user who starts speaking in another tab is muted in this tab until they unmute themselves (%j)',
  async (how) => {
    const { clock, instanceLocks } = room.device;
    await report(NOUR);
    await talk();
    await muteOwnMic(false);
    await clock.advance(0);
    // Losing the locks mutes the user both in the call and in the room. Unmuting the call below
    // takes the microphone back from the other tab, but the room stays muted, since that is a
    // separate choice.
    instanceLocks.loseAll(how);
    expect([currentCall.isMicMuted, isHeard()]).toEqual([true, false]);
    await clock.advance(0);
    expect([...instanceLocks.heldElsewhere]).toEqual(['microphone']);
    currentCall.setMicMuted(false);
    await clock.advance(0);
    expect([isHeard(), [...instanceLocks.heldElsewhere]]).toEqual([false, []]);
  },
);
