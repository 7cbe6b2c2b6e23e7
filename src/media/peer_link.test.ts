/*
 * Drives one side of a `PeerLink` through offers, answers, timeouts and repairs, with a fake clock
 * and a fake connection that never reaches a device. The tests play the other side by calling
 * `receive`, and check the kinds of signals collected in `sent` and the connections collected in
 * `connections`. Signals are handled in a queue and repairs wait for timers, so a test must let
 * time pass with `wait` before it checks a result. Connection states change only when a test sets
 * them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { PeerLink } from './peer_link';

/** How long fetching the list of ICE servers takes, in ms. */
const servers = vi.hoisted(() => ({ delay: 0 }));
let device: FakePlatform;
let link: PeerLink;
let sent: string[];
let connections: FakePeerConnection[];
/** The negotiated direction of the audio, as seen from this side. */
let direction: 'sendrecv' | 'sendonly';

vi.mock('./ice_servers', () => ({
  // Reads `device` and `servers.delay` at each call, so a test can change the delay between two
  // connections.
  iceServers: () => new Promise((resolve) => device.clock.after(servers.delay, () => resolve([]))),
}));

/** Accepts descriptions in any valid order, but never connects to another device. */
class FakePeerConnection {
  signalingState = 'stable';
  connectionState = 'new';
  localDescription: object | null = null;
  remoteDescription: object | null = null;
  /**
   * Copied when the connection is created. A later change of `direction` therefore affects only
   * the next connection.
   */
  currentDirection = direction;
  transport = { state: 'connected', onstatechange() {} };
  receiver = { track: { kind: 'audio' }, transport: this.transport };
  onconnectionstatechange: (() => void) | null = null;
  stream: MediaStream | null = null;
  sender = {
    track: null as object | null,
    setStreams: (stream: MediaStream) => {
      this.stream = stream;
    },
  };
  /**
   * The connection doubles as its own single audio transceiver. The link thus finds one from the
   * start and doesn't need to add any.
   */
  getTransceivers = () => [this];
  addTransceiver() {}
  close() {}
  async setLocalDescription() {
    // Called without a description, a browser also derives the type from the signaling state: an
    // answer if an offer from the other side is pending, otherwise an offer.
    const isAnswer = this.signalingState === 'have-remote-offer';
    this.signalingState = isAnswer ? 'stable' : 'have-local-offer';
    this.localDescription = { sdp: 'own' };
  }
  async setRemoteDescription(description: { type: string }) {
    this.signalingState = description.type === 'offer' ? 'have-remote-offer' : 'stable';
    this.remoteDescription = description;
  }
}

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
  connections = [];
  device.liveMedia.connect = () => {
    connections.push(new FakePeerConnection());
    return connections.at(-1) as unknown as RTCPeerConnection;
  };
  servers.delay = 0;
  sent = [];
  direction = 'sendrecv';
});

/**
 * The leading side sends the offers and is impolite. The constructor starts negotiating at once,
 * so set `servers.delay` and `direction` before calling this.
 */
function createLink(isLeading: boolean): void {
  link = new PeerLink({
    kinds: ['audio'],
    isPolite: !isLeading,
    isOfferer: () => isLeading,
    // With no track to send, the link never calls `replaceTrack`, which the fake sender lacks.
    trackOf: () => null,
    expectsTrack: () => true,
    send: ({ kind }) => sent.push(kind),
    onChange() {},
    onGivenUp: () => sent.push('given up'),
  });
}

/**
 * The session id in the `o=` line is the same each time, so a repeated offer doesn't look like a
 * new connection of the other side.
 */
const receive = (kind: 'offer' | 'answer' | 'renegotiate') =>
  link.receive({ kind, sdp: 'v=0\r\no=- 1 1 IN IP4 0.0.0.0\r\nm=audio 9 RTP 0\r\n' });
/**
 * Advances in steps of one second, so that promise callbacks can run in between and timers set by
 * them can expire in a later step.
 */
const wait = async (seconds: number) => {
  for (let i = 0; i < seconds; i++) await device.clock.advance(1000);
};

test('repeats an unanswered offer only after the timeout, even if the other side requests an offer earlier', async () => {
  servers.delay = 5500;
  createLink(true);
  receive('renegotiate');
  await wait(8);
  receive('renegotiate');
  await wait(3);
  expect(sent).toEqual(['offer']);
  // The offer leaves after 5.5 s, when the servers are known, and its 7 s timeout ends at about
  // 12.5 s. This wait goes from 11 s to 14 s.
  await wait(3);
  expect(sent).toEqual(['offer', 'offer']);
  receive('answer');
  await wait(1);
  servers.delay = 0;
  // The answer has ended the wait for a reply, so this request is now granted. The connection
  // never became connected, so the offer comes from a new one.
  receive('renegotiate');
  await wait(1);
  expect(sent).toEqual(['offer', 'offer', 'offer']);
});

test('adds sent tracks to a stream, because some phones ignore tracks without a stream', async () => {
  createLink(true);
  await wait(1);
  createLink(false);
  receive('offer');
  await wait(1);
  expect(connections.map(({ stream }) => stream !== null)).toEqual([true, true]);
});

test('if several offers arrive, the answering side answers only the latest one', async () => {
  servers.delay = 5500;
  createLink(false);
  await wait(1);
  receive('offer');
  await wait(3);
  // Arrives at 4 s, while the first offer still waits for the servers until 6.5 s. By then the
  // first is no longer the latest and is dropped.
  receive('offer');
  await wait(8);
  expect(sent).toEqual(['answer']);
  const described = vi.spyOn(FakePeerConnection.prototype, 'setRemoteDescription');
  // Makes another offer arrive while the link applies the current one. The link checks again
  // before it answers, so only the newer offer gets an answer.
  described.mockImplementationOnce(async () => receive('offer'));
  receive('offer');
  await wait(1);
  expect(sent).toEqual(['answer', 'answer']);
});

test('if no offer arrives, the answering side requests one three times, then gives up', async () => {
  createLink(false);
  await wait(1);
  expect(sent).toEqual([]);
  await wait(7);
  expect(sent).toEqual(['renegotiate']);
  // Requests are due at about 1.2, 8.2 and 15.2 s. The fourth repair, at about 22.2 s, exceeds the
  // three attempts and closes the link.
  await wait(30);
  expect(sent).toEqual(['renegotiate', 'renegotiate', 'renegotiate', 'given up']);
});

test('reports the packet loss since the last measurement, in the direction that loses more', async () => {
  createLink(true);
  await wait(1);
  const lossAfter = (packetsLost: number, packetsReceived: number, fractionLost: number) => {
    const reports = [
      { type: 'inbound-rtp', packetsLost, packetsReceived },
      { type: 'remote-inbound-rtp', fractionLost },
    ];
    Object.assign(connections[0]!, { getStats: async () => new Map(reports.entries()) });
    return link.lostShare();
  };
  connections[0]!.sender.track = {};
  // 50 lost of 100 packets. The counters are totals, so the next call sees 0 lost of 100 more, and
  // the third 10 lost of 100, which is less than the 0.3 reported by the other side.
  expect(await lossAfter(50, 50, 0)).toBe(0.5);
  expect(await lossAfter(50, 150, 0)).toBe(0);
  expect(await lossAfter(60, 240, 0.3)).toBe(0.3);
  // The other side's last report dates from before the pause, so it must be ignored.
  connections[0]!.sender.track = null;
  expect(await lossAfter(60, 240, 0.3)).toBeNull();
  Object.assign(connections[0]!, { getStats: () => Promise.reject(new Error('Closed')) });
  expect(await link.lostShare()).toBeNull();
});

test.each([
  ['connected', 'keeps its connection', 1],
  ['disconnected', 'gets a new connection', 2],
])('after an outage, a %s link %s', async (state, _, count) => {
  createLink(true);
  await wait(1);
  receive('answer');
  await wait(1);
  // Set without calling the state handler, so that only `retry` causes the second offer.
  connections[0]!.connectionState = state;
  expect(link.isLost).toBe(state !== 'connected');
  link.retry();
  await wait(1);
  expect([sent, connections.length]).toEqual([['offer', 'offer'], count]);
});

test.each([
  [true, 'offer', 'answer'],
  [false, 'renegotiate', 'offer'],
] as const)(
  'a link that the other side has closed is set up again',
  async (isLeading, own, theirs) => {
    createLink(isLeading);
    await wait(1);
    receive(theirs);
    await wait(1);
    const [connection] = connections;
    connection!.connectionState = 'connected';
    // The link starts to watch the transport in this handler. Without the call, the closing below
    // would go unnoticed.
    connection!.onconnectionstatechange!();
    expect(link.isConnected).toBe(true);
    sent = [];
    connection!.transport.state = 'closed';
    connection!.transport.onstatechange();
    await wait(1);
    expect([link.isConnected, sent]).toEqual([false, [own]]);
  },
);

test.each([
  [true, ['bye', 'offer']],
  [false, ['bye', 'renegotiate']],
])(
  'a connected link that lacks the expected audio track is set up again',
  async (isLeading, expectedSignals) => {
    direction = 'sendonly';
    createLink(isLeading);
    await wait(1);
    receive(isLeading ? 'answer' : 'offer');
    await wait(1);
    connections[0]!.connectionState = 'connected';
    sent = [];
    link.update();
    await wait(1);
    // The repair waits 1.2 s after `update`, so nothing may be sent after the first second.
    expect(sent).toEqual([]);
    direction = 'sendrecv';
    await wait(1);
    expect(sent).toEqual(expectedSignals);
    receive(isLeading ? 'answer' : 'offer');
    await wait(1);
    connections[1]!.connectionState = 'connected';
    // Outlasts the 7 s repair timer that still runs from the last description. It must find the
    // link healthy and send nothing.
    await wait(10);
    expect(sent.slice(2)).toEqual(isLeading ? [] : ['answer']);
  },
);

test('stops rebuilding a connected link after three attempts if the expected track never arrives', async () => {
  direction = 'sendonly';
  createLink(true);
  for (let second = 0; second < 40; second++) {
    await wait(1);
    const connection = connections.at(-1)!;
    // A stable connection has no open offer to answer. Each rebuild creates a connection with a
    // new offer, which the lines below answer and connect.
    if (connection.signalingState === 'stable') continue;
    receive('answer');
    await wait(1);
    connection.connectionState = 'connected';
  }
  // Giving up would also show in this list. After the third rebuild the link stays open on its
  // fourth connection, because it can still carry this side's tracks.
  expect(sent.filter((word) => word !== 'offer')).toEqual(['bye', 'bye', 'bye']);
  expect([connections.length, link.isConnected]).toEqual([4, true]);
});
