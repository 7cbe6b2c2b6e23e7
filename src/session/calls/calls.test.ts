/*
 * Runs private calls from the first ring to the end against a fake server and a fake device. Tests
 * start or answer a call through startCall(), acceptCall(), rejectCall() and endCall(), inject
 * server events with ring() and event(), and then compare the call's phase, the open devices, the
 * messages sent and the lines in the private conversation. The current call is a single shared
 * object, and lastCall remembers the one before, so both are cleared after each test. Many cases
 * concern lost connections, reloads and reused call ids, where an event must affect the right call
 * and no other.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { en } from '../../i18n/en';
import { tr } from '../../i18n/translations';
import { cutOff, INSIDE, OUTSIDE } from '../../model/join_state';
import { model } from '../../model/model';
import { personalSettings } from '../../settings/personal_settings';
import { stripIsolateMarks } from '../../text/bidi';
import type { JsonObject } from '../../text/lenient_json';
import { showFailure, showNotice } from '../../ui/snack_bars';
import { conversations } from '../chat/conversations';
import { sendPrivateMessage } from '../chat/outbox';
import { addPrivateMessage, peer } from '../chat/testing';
import { toggleIgnored } from '../members/ignoring';
import { openRoomScreen } from '../room_screen';
import { currentSession } from '../room_session';
import { addMember, TestRoom } from '../testing';
import { syncCallAfterReconnect } from './call_lifecycle';
import { acceptCall, endCall, rejectCall, startCall } from './calls';
import { currentCall } from './current_call';

// Vitest moves this call above the imports and replaces the functions of the module with spies, so
// the tests can check which notices were shown.
vi.mock('../../ui/snack_bars');

const SARA = { nameId: 8, nickname: 'Sara' };

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  model.room.joinState = INSIDE;
  await room.connect();
  addMember(8, 'Sara');
  for (const op of ['CALL_INVITE', 'CALL_ACCEPT', 'CALL_REJECT', 'CALL_CANCEL', 'CALL_END']) {
    // Each request is answered with the id c1, which an outgoing call then takes as its own. Tests
    // that need a failure or a missing reply replace or delete the entry before they make the
    // request.
    room.server.answers[op] = () => [`${op}_OK`, { callId: 'c1' }];
  }
});

afterEach(() => {
  currentCall.end();
  currentCall.lastCall = null;
  personalSettings.reset();
});

const ring = (media: string, callId = 'c1', from = SARA) =>
  room.receive('CALL_RING', { callId, from, media });
/**
 * Describes a call from the user (5) to Sara (8) unless told otherwise. Tests of incoming calls
 * can swap the two ids through `more`, which is spread last and so overrides the defaults,
 * including callId.
 */
const event = (type: string, more: JsonObject = {}) =>
  room.receive('CALL_EVENT', { callId: 'c1', type, fromNameId: 5, toNameId: 8, ...more });
/** The texts of all lines in private conversations. */
const privateTexts = () => model.room.privateLines.rows.map(({ body }) => body);
/** Advances the clock until the app checks the permission for the devices again. */
const afterLastPermission = () => room.device.clock.advance(10_000);
/**
 * The microphone is tracked by liveSound and the other media by liveMedia, so this joins the two.
 * The microphone comes last, which fixes the order that the assertions expect: video, then audio.
 */
const opened = () => {
  const { liveMedia, liveSound } = room.device;
  return [...liveMedia.live, ...(liveSound.isRecording ? ['audio'] : [])];
};
/**
 * Lists the operations in the order sent, leaving out everything unrelated to calls. WEBRTC_SIGNAL
 * is included, so the goodbye to the other phone shows up next to the message for the server.
 */
const sent = () =>
  room.server.requests.map(({ op }) => op).filter((op) => /^CALL|^WEBRTC/.test(op));

test("the caller's microphone and camera open only once the call is accepted, and close when it ends", async () => {
  expect(await startCall(8, 'video')).toBe(true);
  await event('ringing');
  // An offer from the other phone that arrives while the call is still ringing must not open any
  // device. Only the accepted event below may do that.
  await room.receive('WEBRTC_SIGNAL_EVENT', { callId: 'c1', fromNameId: 8, kind: 'offer' });
  expect([currentCall.phase, opened()]).toEqual(['ringing', []]);
  await event('accepted', { media: 'video' });
  // The code for calls is loaded with the first call.
  await vi.waitFor(() => expect(opened()).toEqual(['video', 'audio']), 5000);
  expect(currentCall.phase).toBe('connecting');
  await event('ended');
  expect([currentCall.phase, opened()]).toEqual(['idle', []]);
  expect(privateTexts().at(-1)).toBe('The call has ended');
});

test('the microphone of a called user opens only after they accept the call', async () => {
  await ring('audio');
  expect([currentCall.peer?.nickname, opened()]).toEqual(['Sara', []]);
  // Without a connection accepting fails, but the call keeps ringing and no device opens, so the
  // user can try again once they are connected.
  room.disconnect();
  expect(await acceptCall()).toBe(false);
  expect([currentCall.phase, opened()]).toEqual(['ringing', []]);
  await room.connect();
  expect(await acceptCall()).toBe(true);
  expect([currentCall.phase, opened()]).toEqual(['connecting', ['audio']]);
  // What the user types now must not go to the whole room.
  expect(model.room.openPeerNickname).toBe('Sara');
});

const offer = (media: string) =>
  room.receive('WEBRTC_SIGNAL_EVENT', { callId: 'c1', fromNameId: 8, kind: 'offer', media });

test.each([
  ['the server', () => event('accepted', { media: 'video', fromNameId: 8, toNameId: 5 })],
  ['the other phone', () => offer('video')],
])(
  "a voice call becomes a video call when %s announces video, but the user's camera stays off",
  async (_, announceVideo) => {
    await ring('');
    expect(await acceptCall()).toBe(true);
    await announceVideo();
    // Whether the call is a video call and whether the user's own camera is on are separate
    // states. The announcement changes the first one only, so nobody is filmed because the other
    // side switched to video.
    expect([currentCall.isVideo, currentCall.isCameraOff, opened()]).toEqual([
      true,
      true,
      ['audio'],
    ]);
  },
);

test('accepting a call that the server no longer knows ends the call on both phones', async () => {
  room.server.answers.CALL_ACCEPT = () => ['ERR', { code: 'CALL_NOT_FOUND' }];
  await ring('audio');
  expect(await acceptCall()).toBe(false);
  expect([currentCall.phase, opened()]).toEqual(['idle', []]);
  expect(privateTexts().at(-1)).toBe('The call has ended');
  // The server can't pass on the end of a call that it has forgotten, so the other phone is told
  // by a direct signal.
  expect(room.server.dataOf('WEBRTC_SIGNAL')).toMatchObject([{ kind: 'bye', toNameId: 8 }]);
});

test('a call from an ignored person does not ring, and is rejected only later, so that the caller does not notice', async () => {
  toggleIgnored('Sara');
  await ring('audio');
  expect([currentCall.phase, privateTexts(), room.texts, sent()]).toEqual(['idle', [], [], []]);
  // Some servers consider the user busy while the ignored call rings.
  await startCall(9, 'audio');
  // The reject for the ignored call is held back until the user places a call themselves, and it
  // must go out before the invite. Otherwise a server that still counts the user as busy could
  // refuse the new call.
  expect(sent()).toEqual(['CALL_REJECT', 'CALL_INVITE']);
  await endCall();
  await ring('audio', 'c3');
  // Counted after endCall() and the new ring, so that the slice below holds just what the 30
  // seconds of waiting have caused: a single late reject.
  const before = sent().length;
  await room.device.clock.advance(30_000);
  expect(sent().slice(before)).toEqual(['CALL_REJECT']);
  toggleIgnored('Sara');
  await ring('audio', 'c2');
  expect(currentCall.phase).toBe('ringing');
  // Ignoring somebody whose call is already ringing silences it at once, but sends nothing at that
  // moment, so the caller can't tell the two apart.
  const { length } = sent();
  toggleIgnored('Sara');
  expect([currentCall.phase, sent().length]).toEqual(['idle', length]);
});

test('a call during another call is rejected because the user is busy, and shown as missed', async () => {
  addMember(9, 'Omar');
  await startCall(9, 'audio');
  await ring('audio', 'c2');
  expect(room.server.dataOf('CALL_REJECT')).toEqual([{ callId: 'c2' }]);
  expect([currentCall.peer?.nickname, privateTexts().at(-1)]).toEqual([
    'Omar',
    'Missed voice call',
  ]);
});

test('a video call can be accepted without a camera, but not without a microphone', async () => {
  const { allowed } = room.device.liveMedia;
  allowed.delete('video');
  await ring('video');
  expect(await acceptCall()).toBe(true);
  expect(privateTexts().at(-1)).toBe(en.call_without_camera);
  await endCall();
  room.device.liveSound.microphoneFailure = new Error('The user said no');
  await ring('video', 'c2');
  expect(await acceptCall()).toBe(false);
  // The reason is the last line but one, because ending the call adds another line after it.
  expect(privateTexts().at(-2)).toContain('Please allow microphone');
  expect(room.server.dataOf('CALL_REJECT')).toEqual([{ callId: 'c2' }]);
  expect([currentCall.phase, opened()]).toEqual(['idle', []]);
});

test('switching on the camera asks for permission again if it was denied', async () => {
  const { allowed } = room.device.liveMedia;
  allowed.delete('video');
  await ring('video');
  await acceptCall();
  // Accepting returns before the camera has been tried, so the test waits until the denial has
  // switched it off. Only then does setCameraOn(true) count as a new request for permission.
  await vi.waitFor(() => expect(currentCall.isCameraOff).toBe(true));
  await expect(currentCall.setCameraOn(true)).rejects.toThrow();
  expect(currentCall.isCameraOff).toBe(true);
  allowed.add('video');
  await currentCall.setCameraOn(true);
  expect([currentCall.isCameraOff, opened()]).toEqual([false, ['video', 'audio']]);
});

// Covers three steps: a lost microphone that reopens unnoticed, one that can't be reopened and is
// shown as muted, and a later unmute that tries to open it again. While opening fails, unmuting
// must leave the call muted, or the user would believe that they are heard.
test('a microphone that is lost during a call is opened again, or shown as muted if that fails', async () => {
  const { liveSound } = room.device;
  await ring('audio');
  await acceptCall();
  liveSound.loseMicrophone();
  await room.device.clock.advance(0);
  expect([currentCall.isMicMuted, opened()]).toEqual([false, ['audio']]);

  liveSound.microphoneFailure = new Error('The user has withdrawn it');
  liveSound.loseMicrophone();
  await room.device.clock.advance(0);
  expect([currentCall.isMicMuted, opened()]).toEqual([true, []]);
  expect(privateTexts().at(-1)).toContain('Please allow microphone');
  currentCall.setMicMuted(false);
  await room.device.clock.advance(0);
  expect([currentCall.isMicMuted, opened()]).toEqual([true, []]);

  liveSound.microphoneFailure = null;
  currentCall.setMicMuted(false);
  await room.device.clock.advance(0);
  expect([currentCall.isMicMuted, opened()]).toEqual([false, ['audio']]);
});

test('the camera stays closed if the user switches it on while the call is still ringing', async () => {
  await startCall(8, 'video');
  // Switching the camera off and on again is a real change of the setting, yet it may not open the
  // device before the call is accepted.
  await currentCall.setCameraOn(false);
  await currentCall.setCameraOn(true);
  expect(opened()).toEqual([]);
});

// A message from the server is shown as it is, while a known code is translated. Without a
// connection the call fails with the app's own text.
test.each([
  [
    'rejected',
    () => (room.server.answers.CALL_INVITE = () => ['ERR', { message: 'Not now' }]),
    'Not now',
  ],
  [
    'rejected with a code',
    () => (room.server.answers.CALL_INVITE = () => ['ERR', { code: 'USER_BUSY' }]),
    en.call_peer_busy,
  ],
  ['without a connection', () => room.disconnect(), en.message_not_connected],
])('the conversation shows the caller why a call has failed: %s', async (_how, prepare, why) => {
  prepare();
  conversations.open(peer('Sara', 8));
  expect(await startCall(8, 'audio')).toBe(false);
  expect(privateTexts().at(-1)).toBe(why);
  // The last argument tells whether the user is reading the conversation at that moment, in which
  // case the new line there already shows the reason.
  expect(showFailure).toHaveBeenLastCalledWith('Call', why, false);
  expect(room.texts).toEqual([]);
});

test('a caller without a microphone does not make the other phone ring', async () => {
  // Lets an earlier permission check expire. Without the wait, the failure set on the next line
  // might not be noticed, because the phone isn't asked again.
  await afterLastPermission();
  room.device.phone.mediaWorks = false;
  expect(await startCall(8, 'video')).toBe(false);
  expect([currentCall.phase, sent()]).toEqual(['idle', []]);
  expect(room.device.phone.probes.at(-1)).toMatchObject({ audio: {}, video: {} });
  expect(privateTexts().at(-1)).toContain('Please allow microphone');
});

test('calls add lines to the conversation, but only missed calls mark it as unread', async () => {
  await ring('audio');
  await acceptCall();
  await event('ended');
  expect(privateTexts()).toEqual([tr('call_wants_voice', { name: 'Sara' }), en.call_ended]);
  expect(conversations.unreadCount()).toBe(0);
  await ring('audio', 'c2');
  await event('disconnected', { callId: 'c2', fromNameId: 8, toNameId: 5 });
  expect(conversations.unreadCount()).toBe(1);
});

/** The notifications that the device shows, as "title: text". */
const tray = () => {
  const { shown, tray } = room.device.notifications;
  return tray.map((title) => {
    // The tray holds titles only, so the text comes from the latest notification shown with that
    // title. Searching from the end matters because a missed call can follow an incoming call with
    // the same title.
    const { body, sound } = shown.findLast((one) => one.title === title)!;
    return `${stripIsolateMarks(title)}: ${body}${sound ? ', aloud' : ''}`;
  });
};

// The last column serves twice: as the expected tray, and through its length as the expected
// number of unread conversations. Calls that the user has rejected or silenced leave neither.
test.each([
  ['the caller gives up', () => event('cancelled'), ['Sara: Missed voice call']],
  ['the caller has lost the connection', () => event('disconnected'), ['Sara: Missed voice call']],
  ['the user rejects it', rejectCall, []],
  [
    'the user rejects it on another device',
    () => event('rejected', { fromNameId: 8, toNameId: 5 }),
    [],
  ],
  ['the user ignores the caller', async () => toggleIgnored('Sara'), []],
])(
  'only a missed call leaves a notification, which disappears once the user has seen the call: %s',
  async (_how, end, left) => {
    model.isAppInForeground = false;
    await ring('audio');
    expect(tray()).toEqual(['Sara: Incoming voice call, aloud']);
    await end();
    await room.device.clock.advance(0);
    expect([tray(), conversations.unreadCount()]).toEqual([left, left.length]);
    expect(privateTexts().at(-1)).toBe(
      left.length > 0 ? 'Missed voice call' : 'The call has ended',
    );
    conversations.markAsRead(conversations.all[0]!);
    await room.device.clock.advance(0);
    expect([tray(), conversations.unreadCount()]).toEqual([[], 0]);
  },
);

test('missed calls from strangers share one notification until the user has seen each of them', async () => {
  for (const number of [1, 2, 3]) {
    const from = { nameId: 1_900_000_000 + number, nickname: `G${number}` };
    await room.receive('CALL_RING', { callId: `c${number}`, from, media: 'video' });
    await event('cancelled', { callId: `c${number}`, fromNameId: from.nameId, toNameId: 5 });
  }
  // The shared notification is titled after the latest caller and counts the rest. Once G3 has
  // been seen, G2 moves up and "2 others" becomes "one more"; it disappears when nobody is left.
  expect(tray()).toEqual(['Guest • G3 and 2 others: Missed video call']);
  const [first, second, third] = conversations.all;
  conversations.openInbox();
  conversations.markSeenInList(third!.id);
  conversations.openPublicChat();
  await room.device.clock.advance(0);
  expect(tray()).toEqual(['Guest • G2 and one more: Missed video call']);
  for (const seen of [first!, second!]) conversations.markAsRead(seen);
  await room.device.clock.advance(0);
  expect(tray()).toEqual([]);
});

test('a missed call stays unread until the user has seen it, even if the caller deletes a message', async () => {
  const write = (id: number) =>
    room.receive('DM_MSG', { id, from: SARA, to: { nameId: 5, nickname: 'Nour' }, text: `${id}` });
  const takeBack = (dmId: number) =>
    room.receive('CHAT_CONTROL_EVENT', { action: 'delete_private', dmId, senderNick: 'Sara' });
  onTestFinished(openRoomScreen());
  await write(1);
  await ring('audio');
  await event('cancelled');
  // Message 1 came before the missed call. Taking it back must remove neither the call's
  // notification nor the unread mark, since the call itself is still unseen.
  await takeBack(1);
  expect([tray(), conversations.unreadCount()]).toEqual([['Sara: Missed voice call'], 1]);
  conversations.markAsRead(conversations.all[0]!);
  await write(2);
  expect(conversations.unreadCount()).toBe(1);
  // This time everything before the message has been read, so taking it back leaves nothing unread
  // and the conversation returns to zero.
  await takeBack(2);
  expect([tray(), conversations.unreadCount()]).toEqual([[], 0]);
});

test('removing a user from the room ends their call on both phones', async () => {
  await ring('audio');
  await acceptCall();
  await room.receive('ROOM_LEAVE', { reason: 'kicked' });
  expect([currentCall.phase, opened()]).toEqual(['idle', []]);
  // The order matters: the other phone gets its goodbye first, and then the server is told. Both
  // still go out although the user has already been removed from the room.
  expect(sent().slice(-2)).toEqual(['WEBRTC_SIGNAL', 'CALL_END']);
});

// The message to the server depends on the direction and state of the call: CALL_CANCEL for an
// unanswered outgoing call, CALL_END for an incoming one that is ringing. The line in the
// conversation differs as well.
test.each([
  [
    'an outgoing call that nobody has answered',
    () => startCall(8, 'audio'),
    'CALL_CANCEL',
    'The call has ended',
  ],
  ['an incoming call that is still ringing', () => ring('audio'), 'CALL_END', 'Missed voice call'],
])('the server is told when the user ends %s', async (_, begin, op, expectedLine) => {
  await begin();
  await endCall();
  expect(sent().slice(-2)).toEqual(['WEBRTC_SIGNAL', op]);
  // The server confirms the end afterwards. This must not add a different last line to the
  // conversation.
  await event('ended');
  expect(privateTexts().at(-1)).toBe(expectedLine);
});

test.each([
  [
    'rejected, even if the server does not say by whom',
    () => room.receive('CALL_EVENT', { callId: 'c1', type: 'rejected' }),
  ],
  ['not answered', () => room.device.clock.advance(70_000)],
])('the caller is notified on any screen if the call is %s', async (_how, wait) => {
  // Forgets the notices recorded so far, since the assertion below demands exactly one.
  vi.mocked(showNotice).mockClear();
  await startCall(8, 'audio');
  await wait();
  expect(currentCall.phase).toBe('idle');
  expect(showNotice).toHaveBeenCalledExactlyOnceWith('Call', 'The call has ended', false);
});

test("calls work even if the server's replies are lost", async () => {
  for (const op of ['CALL_INVITE', 'CALL_ACCEPT']) delete room.server.answers[op];
  const calling = startCall(8, 'audio');
  await afterLastPermission();
  // The event takes the place of the lost reply: it confirms the invite and supplies the call's
  // id, so startCall() still succeeds. The accepted event does the same for acceptCall() further
  // down.
  await event('ringing');
  expect([await calling, currentCall.phase]).toEqual([true, 'ringing']);
  await endCall();

  await ring('audio', 'c2');
  const accepting = acceptCall();
  await room.device.clock.advance(0);
  await event('accepted', { callId: 'c2', fromNameId: 8, toNameId: 5 });
  expect([await accepting, currentCall.phase]).toEqual([true, 'connecting']);
  await endCall();

  // The user has no call with this id, so the other phone would ring for nothing. The app answers
  // by cancelling it, which is why c3 appears next to c1.
  await event('ringing', { callId: 'c3' });
  expect(room.server.dataOf('CALL_CANCEL')).toEqual([{ callId: 'c1' }, { callId: 'c3' }]);
});

test('a user who hangs up before the server has replied gets no error', async () => {
  await afterLastPermission();
  const calling = startCall(8, 'audio');
  // The phone is still asking for the microphone.
  await endCall();
  // The user hung up before the invite was sent, so there is nothing to cancel and the server
  // hears nothing. It also isn't a failure: startCall() returns true and no error is shown.
  expect([await calling, sent()]).toEqual([true, []]);

  // Hangs up while the invite is on its way. The id comes only with the reply, so the cancel for
  // c1 has to wait for it.
  room.server.answers.CALL_INVITE = () => {
    void endCall();
    return ['CALL_INVITE_OK', { callId: 'c1' }];
  };
  expect(await startCall(8, 'audio')).toBe(true);
  expect([currentCall.phase, privateTexts()]).toEqual(['idle', []]);
  expect(room.server.dataOf('CALL_CANCEL')).toEqual([{ callId: 'c1' }]);
});

test('calls do not ring if the user has disabled them or is already in a call', async () => {
  personalSettings.denyVideoCalls = true;
  await ring('video');
  expect(privateTexts()).toEqual([en.call_denied_by_settings]);
  await ring('audio');
  await ring('audio', 'c2');
  expect(currentCall.id).toBe('c1');
  expect(room.server.dataOf('CALL_REJECT')).toEqual([{ callId: 'c1' }, { callId: 'c2' }]);
  expect(await startCall(9, 'audio')).toBe(false);
  await rejectCall();
});

test('calls from strangers ring three times and then only count as missed, but those from friends always ring', async () => {
  const guest = { nameId: 1_900_000_001, nickname: 'Sami' };
  const calls = async (count: number, from = guest) => {
    let heard = 0;
    for (let call = 0; call < count; call++) {
      await ring('audio', `${count} ${call}`, from);
      if (currentCall.phase === 'ringing') heard += 1;
      await event('cancelled', { callId: `${count} ${call}`, toNameId: from.nameId });
    }
    return heard;
  };
  personalSettings.denyCalls = true;
  expect(await calls(4)).toBe(0);
  personalSettings.denyCalls = false;
  const { length } = sent();
  // The limit applies to strangers: of five calls three ring and two are only listed as missed.
  // The four calls before didn't count towards it, because the user had disabled calls and none of
  // them rang.
  expect(await calls(5)).toBe(3);
  // The server reports a ringing call again over each new connection.
  for (const callId of ['6', '6']) await ring('audio', callId, guest);
  // Five missed calls from the loop above and one for id 6, although that was reported twice. All
  // of them belong to one conversation, so the unread count below is 1.
  expect(privateTexts().filter((text) => text === 'Missed voice call')).toHaveLength(6);
  // The callers must not notice a rejection.
  expect(sent()).toHaveLength(length);
  expect(conversations.unreadCount()).toBe(1);
  expect(await calls(4, SARA)).toBe(4);
  // Writing to the guest makes them somebody the user knows, so all four of the next calls ring
  // again.
  addPrivateMessage(peer('Sami', guest.nameId), { clientId: 'm1', delivery: { state: 'waiting' } });
  sendPrivateMessage({ clientMsgId: 'm1', roomNo: '7', text: 'Call me now' });
  expect(await calls(4)).toBe(4);
});

test('a signal ends a call only if it comes from the other person and refers to this call', async () => {
  await ring('audio');
  const bye = { scope: 'call', kind: 'bye', callId: 'c1', fromNameId: 8 };
  // Each of these three differs from the real call in one respect: the first in the sender, the
  // others in the call id. None of them may end it.
  await room.receive('WEBRTC_SIGNAL_EVENT', { ...bye, fromNameId: 9 });
  await room.receive('WEBRTC_SIGNAL_EVENT', { ...bye, callId: 'c0' });
  await event('ended', { callId: 'c0' });
  expect(currentCall.phase).toBe('ringing');
  await room.receive('WEBRTC_SIGNAL_EVENT', bye);
  expect([currentCall.phase, sent()]).toEqual(['idle', ['CALL_END']]);
  // The server's own event arrives well after the signal has ended the call. It must not list the
  // same call as missed a second time.
  await room.device.clock.advance(3000);
  await event('ended');
  expect(privateTexts().filter((text) => text === 'Missed voice call')).toHaveLength(1);
});

test('a double tap on the share button does not leave the screen shared after the call', async () => {
  const { liveMedia } = room.device;
  // Lets the fake device deliver a video track for the shared screen, so that a screen left open
  // would show up in opened().
  liveMedia.openScreen = () => liveMedia.open({ video: true });
  await ring('video');
  await acceptCall();
  // Both requests run at the same time. If each opened a screen and only the last were remembered,
  // the other would stay open after endCall().
  await Promise.all([currentCall.shareScreen(true), currentCall.shareScreen(true)]);
  expect(currentCall.isScreenShared).toBe(true);
  await endCall();
  expect(opened()).toEqual([]);
});

test('a call survives a lost connection to the server, and ends when the user leaves the room', async () => {
  await ring('audio');
  await acceptCall();
  await room.connect();
  await event('resumed', { fromNameId: 8, toNameId: 5 });
  const door = { kind: 'at the door', message: '', isReturning: true } as const;
  // All of these still count as staying in the room: connected, cut off, and waiting at the door
  // to return. The call and its microphone must survive each change, and end only with OUTSIDE
  // below.
  for (const joinState of [cutOff(INSIDE), door, cutOff(door), INSIDE]) {
    model.room.joinState = joinState;
    expect([currentCall.phase, opened()]).toEqual(['connecting', ['audio']]);
  }
  model.room.joinState = OUTSIDE;
  expect([currentCall.phase, opened()]).toEqual(['idle', []]);
});

test('a call follows the user to another page, and back again', async () => {
  await ring('audio', 'c12');
  await acceptCall();
  model.room.joinState = { kind: 'out', reason: { why: 'elsewhere' } };
  expect([currentCall.phase, opened()]).toEqual(['idle', []]);
  // Moving to another page closes the devices here but sends neither a goodbye nor CALL_END,
  // because the call is meant to go on there.
  expect(sent()).toEqual(['CALL_ACCEPT']);
  await room.connect();
  model.room.joinState = INSIDE;
  await event('resumed', { callId: 'c12', fromNameId: 8, toNameId: 5 });
  await vi.waitFor(() => expect(opened()).toEqual(['audio']));
  expect(currentCall.isMicMuted).toBe(false);
});

test('a call ends when the other person leaves the room, unless they soon return or the phones are still connected', async () => {
  const list = (...nicknames: string[]) =>
    room.receive('PRESENCE_STATE', {
      members: nicknames.map((nickname) => ({ nickname, nameId: nickname === 'Nour' ? 5 : 8 })),
    });
  await list('Nour', 'Sara');
  await ring('audio');
  await acceptCall();
  await list('Nour');
  // Sara is missing for 20 seconds and returns in time. The 26 seconds that follow would be enough
  // to end the call if her return hadn't cancelled the timeout.
  await room.device.clock.advance(20_000);
  await list('Nour', 'Sara');
  await room.device.clock.advance(26_000);
  expect(currentCall.phase).toBe('connecting');
  // With the phones connected directly, a long absence from the member list has no effect. The
  // same absence ends the call below, where the phase is reconnecting.
  currentCall.phase = 'active';
  await list('Nour');
  await room.device.clock.advance(26_000);
  expect(currentCall.phase).toBe('active');
  await list('Nour', 'Sara');
  await room.device.clock.advance(5000);
  currentCall.phase = 'reconnecting';
  await list('Nour');
  await room.device.clock.advance(26_000);
  expect([currentCall.phase, opened()]).toEqual(['idle', []]);
  expect(room.server.dataOf('CALL_END')).toEqual([{ callId: 'c1' }]);
});

test('if a guest reconnects with another id, a call with them continues only while the phones stay connected', async () => {
  const list = (nameId: number) => room.receiveMembers([nameId, 'Mona']);
  await list(1_900_000_001);
  const from = { nameId: 1_900_000_001, nickname: 'Mona' };
  await room.receive('CALL_RING', { callId: 'c7', from, media: 'audio' });
  await acceptCall();
  currentCall.phase = 'active';
  await list(1_900_000_002);
  await room.device.clock.advance(30_000);
  // A guest with a new id can't be reached again over the old link, so it gets 4 seconds to
  // recover by itself. It returns after 1 second here and the call goes on; the second
  // interruption lasts 5 seconds and ends it.
  currentCall.phase = 'reconnecting';
  await room.device.clock.advance(1000);
  currentCall.phase = 'active';
  await room.device.clock.advance(5000);
  expect(currentCall.phase).toBe('active');
  currentCall.phase = 'reconnecting';
  await room.device.clock.advance(5000);
  expect(currentCall.phase).toBe('idle');
});

test.each([
  ['continues if the server still knows it', true],
  ['continues only while the phones stay connected, if the server no longer knows it', false],
])('after a reconnect, a call %s', async (_how, isNamed) => {
  await ring('audio');
  await acceptCall();
  currentCall.phase = 'active';
  await room.connect();
  syncCallAfterReconnect(currentSession()!);
  if (isNamed) await event('resumed', { fromNameId: 8, toNameId: 5 });
  // Passes the 8 seconds within which the server should report the call again. Either way an
  // active call goes on, but one that the server doesn't name ends as soon as the direct link is
  // interrupted.
  await room.device.clock.advance(10_000);
  expect(currentCall.phase).toBe('active');
  currentCall.phase = 'reconnecting';
  expect(currentCall.phase).toBe(isNamed ? 'reconnecting' : 'idle');
});

test.each([
  ['keeps ringing if the server still knows it', true],
  ['ends if a restarted server has forgotten it', false],
])('a call that was still ringing when the connection was lost %s', async (_how, isNamed) => {
  await ring('audio');
  await room.connect();
  syncCallAfterReconnect(currentSession()!);
  if (isNamed) await ring('audio');
  await room.device.clock.advance(10_000);
  expect(currentCall.phase).toBe(isNamed ? 'ringing' : 'idle');
  // A call that the server has forgotten ends as a missed one and leaves the conversation unread.
  // If the call is reported again, it just keeps ringing.
  expect(conversations.unreadCount()).toBe(isNamed ? 0 : 1);
});

test('a call can still be accepted after the caller has reconnected, even if the server does not report it again', async () => {
  await startCall(8, 'audio');
  await event('ringing');
  await room.connect();
  syncCallAfterReconnect(currentSession()!);
  await room.device.clock.advance(10_000);
  // Nobody has answered yet, so the call is left alone even though the server hasn't named it
  // again. Sending a cancel here would stop the other phone from ringing.
  expect([currentCall.phase, sent()]).toEqual(['ringing', ['CALL_INVITE']]);
  await event('accepted');
  await vi.waitFor(() => expect(opened()).toEqual(['audio']));
});

test('a new call rings even if a restarted server has reused the id of an earlier call', async () => {
  const omar = { nameId: 9, nickname: 'Omar' };
  await ring('audio');
  let allow = () => {};
  // Holds back the microphone until allow() is called, so that Omar's call with the same id can
  // arrive while the user is still accepting Sara's. If only the ids were compared, the user would
  // now be talking to Omar.
  room.device.liveSound.opening = new Promise((resolve) => {
    allow = resolve;
  });
  const accepting = acceptCall();
  await room.device.clock.advance(0);
  await room.connect();
  await room.receive('CALL_RING', { callId: 'c1', from: omar, media: 'audio' });
  allow();
  // The user has accepted the call from Sara only.
  expect(await accepting).toBe(false);
  expect([currentCall.peer?.nickname, currentCall.phase]).toEqual(['Omar', 'ringing']);
  expect(conversations.all).toMatchObject([
    { peerNickname: 'Sara', preview: 'Missed voice call', isUnread: true },
    { peerNickname: 'Omar', isUnread: false },
  ]);
  // The user has rejected this call, and not every call with its id.
  await rejectCall();
  await room.receive('CALL_RING', { callId: 'c1', from: omar, media: 'audio' });
  expect(currentCall.phase).toBe('idle');
  await ring('audio');
  expect(currentCall.caller).toEqual(SARA);
});

test('a call continues if a restarted server reuses its id for another call', async () => {
  addMember(9, 'Omar');
  await ring('audio');
  await acceptCall();
  await room.connect();
  const omar = { nameId: 9, nickname: 'Omar' };
  // Both calls have the id c1. Omar's is listed as missed, and the rejected event that names him
  // must not end the running call with Sara.
  await room.receive('CALL_RING', { callId: 'c1', from: omar, media: 'audio' });
  await event('rejected', { fromNameId: 9, toNameId: 5 });
  expect([currentCall.peer, currentCall.phase, opened()]).toEqual([SARA, 'connecting', ['audio']]);
  expect(conversations.all.map(({ preview }) => preview)).toEqual([
    tr('call_wants_voice', { name: 'Sara' }),
    'Missed voice call',
  ]);
});

test('a call from a guest is recognized by the ids of the call and the guest, even if the name is spelled differently', async () => {
  // The server spells the name with an HTML entity, whereas the member list has the plain
  // apostrophe. Comparing names alone would make the events below look as if they belonged to
  // another person.
  const guest = { nameId: 1_900_000_001, nickname: 'O&#39;Neil' };
  addMember(guest.nameId, "O'Neil");
  const receiveEvent = (callId: string, type: string) =>
    event(type, { callId, fromNameId: guest.nameId, toNameId: 5 });
  await room.receive('CALL_RING', { callId: 'c1', from: guest, media: 'audio' });
  await receiveEvent('c1', 'cancelled');
  expect(currentCall.phase).toBe('idle');

  await room.receive('CALL_RING', { callId: 'c2', from: guest, media: 'audio' });
  await acceptCall();
  room.disconnect();
  await endCall();
  await room.connect();
  await receiveEvent('c2', 'resumed');
  // The call ended while there was no connection, so the server learns of it only when it tries to
  // resume the call. CALL_END is sent then, and just once.
  expect([currentCall.phase, room.server.dataOf('CALL_END')]).toEqual(['idle', [{ callId: 'c2' }]]);
});

test('a call from a guest keeps ringing if the guest reconnects with another id', async () => {
  const mona = (id: number) => ({ nameId: 1_900_000_000 + id, nickname: 'Mona' });
  // The same call is reported twice, the second time under the guest's new id. It must replace the
  // caller's id without adding another line about a call.
  for (const from of [mona(1), mona(2)]) {
    await room.receive('CALL_RING', { callId: 'c1', from, media: 'audio' });
  }
  expect(privateTexts()).toHaveLength(1);
  expect(currentCall.caller).toEqual(mona(2));
});

test('if the other person loses the server connection, the call continues while the phones stay connected', async () => {
  await ring('audio');
  await acceptCall();
  currentCall.phase = 'active';
  await event('disconnected', { fromNameId: 8, toNameId: 5 });
  expect([currentCall.phase, opened()]).toEqual(['active', ['audio']]);
  currentCall.phase = 'reconnecting';
  expect([currentCall.phase, opened()]).toEqual(['idle', []]);
});

test("after a server restart, a call's signals do not go to a guest who got the other person's previous id", async () => {
  // The constants are named after the first owners of the ids. After the simulated restart the two
  // are swapped, so `sami` is then the id under which Mona is reached.
  const [mona, sami] = [1_900_000_001, 1_900_000_002];
  await room.receiveMembers([mona, 'Mona'], [sami, 'Sami']);
  const from = { nameId: mona, nickname: 'Mona' };
  await room.receive('CALL_RING', { callId: 'c1', from, media: 'audio' });
  await acceptCall();
  const signals = () => room.server.dataOf('WEBRTC_SIGNAL').length;
  await room.device.clock.advance(8000);
  expect(signals()).toBe(1);

  await room.connect();
  await room.device.clock.advance(8000);
  // The count stays at 1 after the reconnect: no signal is sent until a new member list tells who
  // has which id now.
  expect(signals()).toBe(1);
  await room.receiveMembers([mona, 'Sami'], [sami, 'Mona']);
  await room.device.clock.advance(60);
  expect(model.room.calledMember).toBe(sami);
  await endCall();
  expect(room.server.dataOf('WEBRTC_SIGNAL').slice(1)).toMatchObject([
    { kind: 'bye', callId: 'c1', toNameId: sami },
  ]);

  // The ring still carries Mona's old id while the goodbye comes from her new one. It ends the
  // call all the same, because the caller is looked up in the member list.
  await room.receive('CALL_RING', { callId: 'c2', from, media: 'audio' });
  const bye = { scope: 'call', kind: 'bye', callId: 'c2', fromNameId: sami };
  await room.receive('WEBRTC_SIGNAL_EVENT', bye);
  expect(currentCall.phase).toBe('idle');
});

test('a call that was accepted while the caller was offline begins when the caller reconnects', async () => {
  await startCall(8, 'audio');
  await room.connect();
  // The accepted event was missed during the reconnect, so the resumed event must start the call
  // in its place and open the microphone.
  await event('resumed');
  await vi.waitFor(() => expect(opened()).toEqual(['audio']));
  expect(currentCall.phase).toBe('connecting');
});

test('a call that the user ended while offline does not resume', async () => {
  await ring('audio', 'c3');
  await acceptCall();
  room.disconnect();
  await endCall();
  await room.connect();
  // The server still believes in the call, since it couldn't be told of the end. The app answers
  // with CALL_END and opens no device.
  await event('resumed', { callId: 'c3', fromNameId: 8, toNameId: 5 });
  expect([currentCall.phase, opened()]).toEqual(['idle', []]);
  expect(room.server.dataOf('CALL_END')).toEqual([{ callId: 'c3' }]);
});

test('a call that the user rejected while offline does not ring again', async () => {
  await ring('audio', 'c8');
  room.disconnect();
  await rejectCall();
  await room.connect();
  await ring('audio', 'c8');
  expect(currentCall.phase).toBe('idle');
  // The rejection made offline couldn't be sent, so the repeated ring is what triggers it. The
  // user doesn't hear the call again.
  expect(room.server.dataOf('CALL_REJECT')).toEqual([{ callId: 'c8' }]);
});

test('nobody can call a user who is leaving the room', async () => {
  model.room.joinState = { kind: 'leaving' };
  await ring('audio', 'c4');
  await event('resumed', { callId: 'c5' });
  expect([currentCall.phase, opened()]).toEqual(['idle', []]);
});

test('if a call ends while the phone asks for microphone permission, the next call still rings', async () => {
  await ring('audio', 'c6');
  let refuse = () => {};
  // Keeps the permission question for c6 open until refuse() is called. By then c6 has been
  // cancelled and c7 is ringing, so the late failure must neither end c7 nor add a line about the
  // microphone.
  room.device.liveSound.opening = new Promise((_, reject) => {
    refuse = () => reject(new Error('The user said no'));
  });
  const accepting = acceptCall();
  await room.device.clock.advance(0);
  await event('cancelled', { callId: 'c6' });
  await ring('audio', 'c7');
  refuse();
  expect(await accepting).toBe(false);
  expect([currentCall.id, currentCall.phase]).toEqual(['c7', 'ringing']);
  expect(privateTexts().at(-1)).toBe(tr('call_wants_voice', { name: 'Sara' }));
});

test('a call resumes after the app was restarted', async () => {
  // The app knows nothing of this call. It takes the other person from the event's ids and the
  // name from the member list, and then connects as if the call had just been accepted.
  await event('resumed', { callId: 'c9' });
  await vi.waitFor(() => expect(opened()).toEqual(['audio']));
  expect(currentCall).toMatchObject({ phase: 'connecting', peer: { nickname: 'Sara' } });
  // Just past the 70 seconds allowed for connecting. The limit applies to resumed calls as well,
  // so the microphone doesn't stay open without end.
  await room.device.clock.advance(71_000);
  expect([currentCall.phase, opened()]).toEqual(['idle', []]);
  expect(privateTexts()).toContain(en.call_no_connection);
});

/** Simulates that the system kills the page and the user returns to the room. */
async function reloadPage(): Promise<void> {
  await room.device.clock.advance(300);
  room.endPage();
  // The state that only the page had in memory is lost.
  currentCall.end();
  currentCall.lastCall = null;
  await room.startPage();
  model.room.joinState = INSIDE;
  await room.connect();
}

test.each([
  [
    'with the microphone and camera as the user left them',
    { isMicMuted: false, isCameraOff: false },
    ['video', 'audio'],
  ],
  [
    'muted and without the camera, if the user had chosen that',
    { isMicMuted: true, isCameraOff: true },
    ['audio'],
  ],
  ["muted if the user's choice is unknown", null, ['audio']],
])('after a reload a call continues %s', async (_how, choices, devices) => {
  await room.beginStay();
  // Without this step there was no call before the reload, so no choices were stored. The app then
  // starts muted and with the camera off, so that it doesn't transmit anything that the user may
  // have switched off.
  if (choices) {
    await ring('video', 'c10');
    await acceptCall();
    currentCall.setMicMuted(choices.isMicMuted);
    await currentCall.setCameraOn(!choices.isCameraOff);
  }
  await reloadPage();
  await event('resumed', { callId: 'c10', media: 'video' });
  await vi.waitFor(() => expect(opened()).toEqual(devices));
  const { isMicMuted, isCameraOff } = choices ?? { isMicMuted: true, isCameraOff: true };
  expect(currentCall).toMatchObject({ isMicMuted, isCameraOff });
});

test("a called member's phone keeps ringing after the caller reloads the page", async () => {
  await room.beginStay();
  await startCall(8, 'audio');
  await reloadPage();
  await event('ringing');
  // The call is recognized after the reload and stays unmuted, as it was before. Unlike an unknown
  // call, it isn't cancelled, and the microphone still waits for the accepted event.
  expect([currentCall.phase, currentCall.isMicMuted, opened()]).toEqual(['ringing', false, []]);
  await event('accepted');
  await vi.waitFor(() => expect(opened()).toEqual(['audio']));
  expect(room.server.dataOf('CALL_CANCEL')).toEqual([]);
});

test('a call that the user ended while offline does not resume after a reload', async () => {
  await room.beginStay();
  await ring('audio', 'c11');
  await acceptCall();
  room.disconnect();
  await endCall();
  await room.device.clock.advance(300);
  room.endPage();
  // Clears what only the page had in memory. The stored choices must therefore say by themselves
  // that this call is over, or the resumed event would open the microphone again.
  currentCall.lastCall = null;
  await room.startPage();
  model.room.joinState = INSIDE;
  await room.connect();
  await event('resumed', { callId: 'c11', fromNameId: 8, toNameId: 5 });
  expect([currentCall.phase, opened()]).toEqual(['idle', []]);
});
