/*
 * Runs the real `SessionVoice` against a fake server, relay, network and sound device, and checks
 * when a user's speech is sent, what they are told if nobody can hear them, and when the
 * microphone and loudspeaker open and close. Before each test a new room is connected, with the
 * voice workers running inline on a fake relay socket. Tests then feed in mic reports, sound or
 * outages and advance the fake clock by hand. Some work also runs in real time, so waits on the
 * clock are mixed with `vi.waitFor`. `relay` and `relayFailure` are shared between the hooks and
 * the tests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
// Loaded in advance: otherwise the test's clock would advance while the module is still loading.
import '../../media/mic_mesh';
import { en } from '../../i18n/en';
import { runVoiceWorkersInline } from '../../media/testing';
import { VoiceSwitcher } from '../../media/voice_switcher';
import { model } from '../../model/model';
import { FakeUdpPeer } from '../../platform/fake/network';
import { connectedSession, currentSession } from '../room_session';
import { addMember, TestRoom } from '../testing';
import { ownAudibility } from './audibility';
import { roomVoice, setRoomVoiceFactory } from './room_voice';
import { restartVoiceCapture, SessionVoice } from './session_voice';
import { wantMic } from './testing';

const UDP = { udpKeyHex: '0'.repeat(32), sidBinHex: '0'.repeat(32) };
/**
 * Has the same `nameId` as the answer to `AUTH`, so a mic report that lists this holder puts the
 * user themselves on the mic.
 */
const OWN = { nameId: 5, nickname: 'Nour' };

let room: TestRoom;
/**
 * Replaced whenever the voice code opens a socket. A test that needs the earlier socket after a
 * reconnection must keep its own reference.
 */
let relay: FakeUdpPeer;
/** While this is set, the relay can't be reached. */
let relayFailure: Error | null;
/**
 * Not reset between tests, so each socket gets a port of its own, starting with 40,001. This lets
 * a test tell from the port in `MEDIA_BIND` which socket the server was told about.
 */
let localPort = 40_000;
let minutes = 0;

beforeEach(async () => {
  // Must come before the voice of the session is first requested, because `roomVoice()` otherwise
  // falls back on the default factory, whose voice does nothing.
  setRoomVoiceFactory((session) => new SessionVoice(session));
  room = new TestRoom();
  relayFailure = null;
  runVoiceWorkersInline(async () => {
    if (relayFailure) throw relayFailure;
    relay = new FakeUdpPeer(++localPort);
    return relay.socket;
  });
  // The answers have to be in place before `room.connect()` below, which needs the one to `AUTH`.
  room.server.answers.AUTH = () => ['AUTH_OK', { sessionId: 's', nameId: OWN.nameId, udp: UDP }];
  room.server.answers.MEDIA_BIND = () => ['MEDIA_BIND_OK', { voiceEndpoints: 2 }];
  // Moves the clock forward between tests, so that permissions from the previous test have expired.
  await room.device.clock.advance(60_000 * ++minutes);
  // Without a recent request for the mic, a report that puts the user on it would start the turn
  // muted, and no speech would be measured or sent.
  wantMic();
  await room.connect();
});

afterEach(() => room.disconnect());

/**
 * Also proves that the microphone is open and not muted: `inputLevel` stays at 0 while it is
 * muted, so the wait would fail.
 */
async function speak(): Promise<void> {
  room.device.liveSound.speak(1000);
  await vi.waitFor(() => expect(roomVoice().inputLevel).toBeGreaterThan(0));
}

/**
 * True as well if the user can't be heard for a different reason, since it rules out just this one
 * text.
 */
const isCarried = () => ownAudibility()?.textKey !== 'mic_cut_off';

/**
 * The spy still calls the real method. It is there to record the `this` of each call, which is how
 * `isRelayed` gets hold of the latest switcher, so `apply` must have run before `isRelayed` is
 * used.
 */
const applyRoom = vi.spyOn(VoiceSwitcher.prototype, 'apply');
/** Whether speech can go through the relay alone if the connection is congested. */
const isRelayed = () => (applyRoom.mock.contexts.at(-1) as VoiceSwitcher).routes.isRelaySufficient;

/** Starts the microphone and gives it time to open. */
async function started(): Promise<boolean> {
  // Not awaited here, because opening proceeds while the clock is being advanced below. Advancing
  // by 0 ms runs what is already due without letting any timeout expire.
  const start = roomVoice().start('7');
  for (let turn = 0; turn < 5; turn++) await room.device.clock.advance(0);
  return start;
}

test('sends speech from the moment the user gets the mic until they leave it', async () => {
  const { liveSound } = room.device;
  await room.receive('MIC_STATE', { holders: [OWN] });
  expect(await started()).toBe(true);
  expect(room.server.dataOf('MEDIA_BIND').at(-1)).toMatchObject({
    udpPort: relay.socket.localPort,
  });
  liveSound.speak(1000);
  // A whole speech packet, as long as the ones that later tests build by hand: 4 + 29 + 960 = 993
  // bytes.
  await vi.waitFor(() => expect(relay.received.at(-1)?.bytes).toHaveLength(993));
  await roomVoice().stop();
  expect([roomVoice().capturing, liveSound.isRecording]).toEqual([false, false]);
});

test('sends the server the new port after reconnecting to the relay', async () => {
  await roomVoice().bind('7');
  // Kept because `relay` will point to the new socket, and the comparison below is what shows that
  // a reconnection has happened.
  const closed = relay;
  closed.drop();
  await room.device.clock.advance(5000);
  await vi.waitFor(() => expect(relay).not.toBe(closed));
  const { localPort: udpPort } = relay.socket;
  await vi.waitFor(() =>
    expect(room.server.dataOf('MEDIA_BIND').at(-1)).toMatchObject({ udpPort }),
  );
});

// The two outages hit different steps: in the first no socket can be opened, in the second the
// socket opens but the server rejects `MEDIA_BIND`.
test.each(['is out of reach', 'is refused by the server'])(
  'while the relay %s, a speaker keeps the mic, and is heard through the relay as soon as it works again',
  async (outage) => {
    const { liveSound, clock } = room.device;
    const accept = room.server.answers.MEDIA_BIND!;
    if (outage === 'is out of reach') relayFailure = new Error('No route');
    else room.server.answers.MEDIA_BIND = () => ['ERR', { code: 'RELAY_DOWN' }];
    await room.receive('MIC_STATE', { holders: [OWN] });
    expect(await started()).toBe(true);
    await speak();
    await clock.advance(60_000);
    expect([roomVoice().capturing, liveSound.isRecording]).toEqual([true, true]);
    expect(room.texts).toEqual([]);

    relayFailure = null;
    room.server.answers.MEDIA_BIND = accept;
    // Five seconds are enough for the next attempt in both cases. The user doesn't have to do
    // anything, and the microphone has stayed open throughout.
    await clock.advance(5000);
    liveSound.speak(1000);
    await vi.waitFor(() => expect(relay.received.at(-1)?.bytes).toHaveLength(993));
  },
);

test.each(['is refused by the server', 'no longer answers'])(
  'if nobody hears a speaker because the relay %s, the speaker is told and the mic is given back',
  async (outage) => {
    const { clock } = room.device;
    const isRefused = outage === 'is refused by the server';
    if (isRefused) room.server.answers.MEDIA_BIND = () => ['ERR', { code: 'RELAY_DOWN' }];
    addMember(OWN.nameId, OWN.nickname);
    addMember(8, 'Sami');
    await room.receive('MIC_STATE', { holders: [OWN] });
    await started();
    await speak();
    // One packet, even an empty one, shows that the relay works. The silence after it then counts
    // as a failure, whereas a relay that has never sent anything leaves the speaker on the mic.
    if (!isRefused) relay.send(new Uint8Array(), 43_000);
    for (let second = 0; second < 30; second++) await clock.advance(1000);
    expect([model.room.isOnMic, isCarried()]).toEqual([true, false]);
    if (!isRefused) {
      // If the relay has restarted, it needs the keys of a new connection, so the app drops the old one.
      await vi.waitFor(() => clock.advance(1000).then(() => expect(connectedSession()).toBeNull()));
      await room.connect();
      await room.receive('MIC_STATE', { holders: [OWN] });
      await started();
      await speak();
    }
    for (let second = 0; second < 70; second++) await clock.advance(1000);
    // Compares the complete list, so the speaker is told exactly once, even if the connection was
    // replaced in between.
    expect(room.texts).toEqual([en.mic_not_carried]);
    expect(model.room.isOnMic).toBe(false);
    expect(room.server.dataOf('MIC_LEAVE')).toContainEqual({ roomNo: '7' });
  },
);

// The number is the total time since the microphone opened. The server answers for the first 2
// seconds, so it is silent for 8 - 2 = 6 seconds in the first case and for 16 - 2 = 14 in the
// second.
test.each([
  ['recovers after 8 seconds, it stays open', 8, true],
  ['stays silent, it is dropped before the heartbeat notices', 16, false],
])(
  'a speaker soon sees that the server no longer responds; if the connection %s',
  async (_, seconds, isKept) => {
    const { clock } = room.device;
    addMember(OWN.nameId, OWN.nickname);
    addMember(8, 'Sami');
    await room.receive('MIC_STATE', { holders: [OWN] });
    await started();
    for (let second = 0; second < 2; second++) await clock.advance(1000);
    relay.send(new Uint8Array(), 43_000);
    await vi.waitFor(() => expect(isRelayed()).toBe(true));
    expect(isCarried()).toBe(true);
    room.server.answers.PING = () => null;
    for (let second = 2; second < seconds; second++) await clock.advance(1000);
    expect([isCarried(), connectedSession() !== null]).toEqual([false, isKept]);
    expect(isRelayed()).toBe(false);
    if (!isKept) return;
    // `PING` is still unanswered. Any message from the server is enough to show that the
    // connection works.
    await room.receive('TYPING', {});
    await clock.advance(1000);
    expect([isCarried(), roomVoice().capturing]).toEqual([true, true]);
  },
);

test('keeps the connection to a silent server if the user has stopped speaking', async () => {
  await room.receive('MIC_STATE', { holders: [OWN] });
  await started();
  await roomVoice().stop();
  room.server.answers.PING = () => null;
  // Longer than the 14 seconds of silence after which a speaker's connection is dropped in the
  // test above.
  for (let second = 0; second < 16; second++) await room.device.clock.advance(1000);
  expect(connectedSession()).not.toBeNull();
});

test('receives speech over the seat connections until the relay sends something, and a speaker keeps the mic until then', async () => {
  const { clock, network } = room.device;
  network.onConnect = () => {};
  addMember(OWN.nameId, OWN.nickname);
  addMember(8, 'Sami');
  await room.receive('MIC_STATE', { holders: [OWN, { nameId: 8 }] });
  await started();
  await speak();
  const seats = () =>
    network.connections.filter(({ host, closed }) => host === 'api.test' && !closed);
  expect(seats()).toEqual([]);
  for (let second = 0; second < 60; second++) await clock.advance(1000);
  expect(seats()).toMatchObject([{ port: 10_007 }]);
  expect(isRelayed()).toBe(false);
  expect([model.room.isOnMic, room.texts]).toEqual([true, []]);
  relay.send(new Uint8Array(), 43_000);
  await vi.waitFor(() => expect(seats()).toEqual([]));
  expect(isRelayed()).toBe(true);
});

test('a user who has left the room no longer hears it', async () => {
  const { clock, network } = room.device;
  network.onConnect = () => {};
  const openSeats = () =>
    network.connections.filter(({ host, closed }) => host === 'api.test' && !closed).length;
  relayFailure = new Error('No route');
  addMember(8, 'Sami');
  await room.receive('MIC_STATE', { holders: [{ nameId: 8 }] });
  await clock.advance(1000);
  expect(openSeats()).toBe(1);
  // Fetched before disconnecting: without a session, `roomVoice()` returns a voice that does
  // nothing, and the late `updateParticipants()` would test nothing.
  const voice = roomVoice();
  room.disconnect();
  voice.updateParticipants();
  await clock.advance(1000);
  expect(openSeats()).toBe(0);
});

test("a microphone that is still opening when the user's turn is stopped does not stay open", async () => {
  const start = roomVoice().start('7');
  await roomVoice().stop();
  await room.device.clock.advance(0);
  expect(await start).toBe(false);
  expect(room.device.liveSound.isRecording).toBe(false);
  // Being stopped is not a failure, so `start` resolves with false but no message appears.
  expect(room.texts).toEqual([]);
});

test('a mic report that ends the turn also closes a microphone that is still being opened', async () => {
  let open = () => {};
  room.device.liveSound.opening = new Promise<void>((resolve) => {
    open = resolve;
  });
  await room.receive('MIC_STATE', { holders: [OWN] });
  // Still pending after its five clock turns, since the device waits for `open()`. Awaiting it
  // here would block the test forever.
  const start = started();
  await room.receive('MIC_STATE', { holders: [] });
  open();
  expect(await start).toBe(false);
  expect(room.device.liveSound.isRecording).toBe(false);
});

test('the microphone closes without a network, and reopens only if the user is still on the mic', async () => {
  const { liveSound } = room.device;
  const session = currentSession()!;
  // The list is what the server reports during the outage. In the first round the user is still on
  // the mic afterwards, in the second they are not.
  for (const holders of [[OWN], []]) {
    await room.receive('MIC_STATE', { holders: [OWN] });
    await started();
    session.isPossiblyLost = true;
    // Checked without waiting: closing takes effect at once, while reopening below needs a few
    // clock turns.
    expect(liveSound.isRecording).toBe(false);
    await room.receive('MIC_STATE', { holders });
    expect(liveSound.isRecording).toBe(false);
    session.isPossiblyLost = false;
    for (let turn = 0; turn < 5; turn++) await room.device.clock.advance(0);
    expect(liveSound.isRecording).toBe(holders.length > 0);
  }
});

test("explains why the user can't speak", async () => {
  const { phone, liveSound } = room.device;
  phone.mediaWorks = false;
  await room.receive('MIC_STATE', { holders: [OWN] });
  expect(await started()).toBe(false);
  expect(model.room.isOnMic).toBe(false);
  phone.mediaWorks = true;
  for (const name of ['AbortError', 'NotReadableError', 'OverconstrainedError']) {
    liveSound.microphoneFailure = new DOMException('', name);
    expect(await started()).toBe(false);
  }
  liveSound.microphoneFailure = null;
  expect(await started()).toBe(true);
  // One message per failure, in order: blocked media, then `AbortError`, `NotReadableError` and
  // `OverconstrainedError`. The successful start at the end adds none.
  expect(room.texts).toEqual([
    'Please allow microphone access first',
    'Could not open the microphone. Check microphone permission and audio settings.',
    'Another app is using the microphone or camera',
    'No microphone was found on this device',
  ]);
});

test.each([
  ['silent', false, 1],
  ['muted', true, 0],
])(
  'a %s microphone (muted by the user: %s) causes %i warnings after three seconds',
  async (_, muted, lines) => {
    roomVoice().setInputMuted(muted);
    await started();
    await room.device.clock.advance(3000);
    expect(room.texts).toHaveLength(lines);
  },
);

test('tells a speaker that the device has muted their microphone, until it delivers sound again', async () => {
  const { liveSound, clock } = room.device;
  const hear = async (sample: number | null, seconds = 10) => {
    for (let second = 0; second < seconds; second++) {
      for (let frame = 0; frame < 5 && sample !== null; frame++) liveSound.speak(sample);
      // Waits in real time, because the sound is not processed by the test's clock alone.
      await new Promise((resolve) => setTimeout(resolve, 20));
      await clock.advance(1000);
    }
    return roomVoice().unheard === 'no sound';
  };
  roomVoice().setInputMuted(false);
  await started();
  expect(await hear(0)).toBe(true);
  // Even in a quiet room, a microphone delivers some noise.
  expect(await hear(1)).toBe(false);
  // Six seconds of silence are not enough for the verdict, while the ten seconds above are.
  expect(await hear(0, 6)).toBe(false);
  // During a phone call, the microphone may not deliver anything at all.
  expect(await hear(null)).toBe(true);
  roomVoice().setInputMuted(true);
  expect(await hear(0)).toBe(false);
  roomVoice().setInputMuted(false);
  expect(await hear(0)).toBe(true);
  await roomVoice().stop();
  // The silence shows up in `unheard` alone. No message appears, because frames arrived from the
  // start, even if they contained zeros; the test above delivers none and gets a warning.
  expect([roomVoice().unheard, room.texts]).toEqual([null, []]);
});

test('reopens the microphone if the device has closed it, but not after the user has left the mic', async () => {
  const { liveSound } = room.device;
  await started();
  liveSound.loseMicrophone();
  expect(liveSound.isRecording).toBe(false);
  expect(await started()).toBe(true);
  expect(liveSound.isRecording).toBe(true);
  room.disconnect();
  expect(liveSound.isRecording).toBe(false);
});

test('changing the sound processing reopens the microphone only for a user who is on the mic', async () => {
  const restart = async () => {
    const restarted = restartVoiceCapture();
    for (let turn = 0; turn < 5; turn++) await room.device.clock.advance(0);
    return restarted;
  };
  expect(await restart()).toBe(false);
  expect(room.device.liveSound.isRecording).toBe(false);
  await started();
  expect(await restart()).toBe(true);
  expect(roomVoice().capturing).toBe(true);
});

test('the loudspeaker is active only while somebody is heard', async () => {
  const { liveSound, clock } = room.device;
  await roomVoice().bind('7');
  const port = 43_000;
  const speech = Buffer.concat([Buffer.from('4b510201', 'hex'), Buffer.alloc(29 + 960)]);
  relay.send(speech, port);
  await vi.waitFor(() => expect(liveSound.isPlaying).toBe(true));
  // No packet arrives during these five seconds, so the loudspeaker is released.
  await clock.advance(5000);
  expect(liveSound.isPlaying).toBe(false);
  roomVoice().setOutputMuted(true);
  relay.send(speech, port);
  await vi.waitFor(() => expect(liveSound.heard.at(-1)).toBeNull());
  expect(liveSound.isPlaying).toBe(false);
});

test('relay traffic yields bandwidth while links are being established', async () => {
  addMember(5, 'Nour');
  addMember(8, 'Sami');
  await roomVoice().bind('7');
  await room.receive('MIC_STATE', { holders: [{ nameId: 8 }] });
  const { clock } = room.device;
  await vi.waitFor(async () => {
    await clock.advance(100);
    expect(relay.isYielding).toBe(true);
  });
  for (let second = 0; second < 6; second++) await clock.advance(1000);
  expect(relay.isYielding).toBe(false);
});

test("does not play the relay's sound if it contains only the other person in a private call", async () => {
  const { liveSound } = room.device;
  const speech = Buffer.concat([Buffer.from('4b510201', 'hex'), Buffer.alloc(29 + 960)]);
  const hear = async (isHeard: boolean) => {
    const before = liveSound.heard.length;
    relay.send(speech, 43_000);
    // A fixed wait, since `vi.waitFor` can't show that something does not happen. Only sounds
    // added after `before` count, so earlier packets don't affect the result.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(liveSound.heard.slice(before).some((sound) => sound !== null)).toBe(isHeard);
  };
  const hearInCall = (nameId: number) => {
    model.room.heardInCall = nameId;
    roomVoice().updateParticipants();
  };
  const mute = (nameId: number, value: boolean) =>
    room.receive('ROOM_SELF_STATE_EVENT', { nameId, action: 'mic_self_mute', value });
  addMember(8, 'Sami');
  addMember(9, 'Mona');
  await roomVoice().bind('7');
  await room.receive('MIC_STATE', { holders: [{ nameId: 8 }] });
  await hear(true);
  // Sami is the only speaker and is already heard through the call, so the relay would play the
  // same voice twice.
  hearInCall(8);
  await hear(false);
  await room.receive('MIC_STATE', { holders: [{ nameId: 8 }, { nameId: 9 }] });
  // Mona can be heard only through the relay, so its sound is played although it contains Sami
  // too.
  await hear(true);
  await mute(9, true);
  await hear(false);
  await mute(8, true);
  // With both muted, the sound can't be put down to Sami alone, so it is played.
  await hear(true);
  await mute(8, false);
  await hear(false);
  hearInCall(0);
  await hear(true);
});
