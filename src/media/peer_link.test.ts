import { beforeEach, expect, test, vi } from 'vitest';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { PeerLink } from './peer_link';

/** How long this phone needs for its list of servers. */
const servers = vi.hoisted(() => ({ delay: 0 }));
let device: FakePlatform;
let link: PeerLink;
let sent: string[];
let connections: FakePeerConnection[];
/** What the other side agrees to. */
let direction: 'sendrecv' | 'sendonly';

vi.mock('./ice_servers', () => ({
  iceServers: () => new Promise((resolve) => device.clock.after(servers.delay, () => resolve([]))),
}));

/** Agrees to all that is in order, and connects to nobody. */
class FakePeerConnection {
  signalingState = 'stable';
  connectionState = 'new';
  localDescription: object | null = null;
  remoteDescription: object | null = null;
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
  getTransceivers = () => [this];
  addTransceiver() {}
  close() {}
  async setLocalDescription() {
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

function createLink(isLeading: boolean): void {
  link = new PeerLink({
    kinds: ['audio'],
    isPolite: !isLeading,
    isLeading: () => isLeading,
    trackOf: () => null,
    awaits: () => true,
    send: ({ kind }) => sent.push(kind),
    onChange() {},
    onGivenUp: () => sent.push('given up'),
  });
}

const receive = (kind: 'offer' | 'answer' | 'renegotiate') =>
  link.receive({ kind, sdp: 'v=0\r\no=- 1 1 IN IP4 0.0.0.0\r\nm=audio 9 RTP 0\r\n' });
const wait = async (seconds: number) => {
  for (let i = 0; i < seconds; i++) await device.clock.advance(1000);
};

test('an offer is made once until its time is over, also when the other side asks for one', async () => {
  servers.delay = 5500;
  createLink(true);
  receive('renegotiate');
  await wait(8);
  receive('renegotiate');
  await wait(3);
  expect(sent).toEqual(['offer']);
  await wait(3);
  expect(sent).toEqual(['offer', 'offer']);
  receive('answer');
  await wait(1);
  servers.delay = 0;
  receive('renegotiate');
  await wait(1);
  expect(sent).toEqual(['offer', 'offer', 'offer']);
});

test('what is sent belongs to a stream: some phones show nothing else', async () => {
  createLink(true);
  await wait(1);
  createLink(false);
  receive('offer');
  await wait(1);
  expect(connections.map(({ stream }) => stream !== null)).toEqual([true, true]);
});

test('whoever has got an offer asks for none, and answers only the newest', async () => {
  servers.delay = 5500;
  createLink(false);
  await wait(1);
  receive('offer');
  await wait(3);
  receive('offer');
  await wait(8);
  expect(sent).toEqual(['answer']);
  const described = vi.spyOn(FakePeerConnection.prototype, 'setRemoteDescription');
  described.mockImplementationOnce(async () => receive('offer'));
  receive('offer');
  await wait(1);
  expect(sent).toEqual(['answer', 'answer']);
});

test('whoever waits in vain asks soon, then patiently, and gives up in the end', async () => {
  createLink(false);
  await wait(1);
  expect(sent).toEqual([]);
  await wait(7);
  expect(sent).toEqual(['renegotiate']);
  await wait(30);
  expect(sent).toEqual(['renegotiate', 'renegotiate', 'renegotiate', 'given up']);
});

test('of the sound that was sent since the last time, the share lost on the worse way counts', async () => {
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
  expect(await lossAfter(50, 50, 0)).toBe(0.5);
  expect(await lossAfter(50, 150, 0)).toBe(0);
  expect(await lossAfter(60, 240, 0.3)).toBe(0.3);
  // What was told before a pause still stands.
  connections[0]!.sender.track = null;
  expect(await lossAfter(60, 240, 0.3)).toBeNull();
  Object.assign(connections[0]!, { getStats: () => Promise.reject(new Error('Closed')) });
  expect(await link.lostShare()).toBeNull();
});

test.each([
  ['connected', 'goes on as it is', 1],
  ['disconnected', 'is built anew', 2],
])('after an outage a link that is %s %s', async (state, _, count) => {
  createLink(true);
  await wait(1);
  receive('answer');
  await wait(1);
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
  'a connection that the other side has closed is built anew',
  async (isLeading, own, theirs) => {
    createLink(isLeading);
    await wait(1);
    receive(theirs);
    await wait(1);
    const [connection] = connections;
    connection!.connectionState = 'connected';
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
  'a connection over which the other side sends nothing is built anew',
  async (isLeading, words) => {
    direction = 'sendonly';
    createLink(isLeading);
    await wait(1);
    receive(isLeading ? 'answer' : 'offer');
    await wait(1);
    connections[0]!.connectionState = 'connected';
    sent = [];
    link.update();
    await wait(1);
    expect(sent).toEqual([]);
    direction = 'sendrecv';
    await wait(1);
    expect(sent).toEqual(words);
    receive(isLeading ? 'answer' : 'offer');
    await wait(1);
    connections[1]!.connectionState = 'connected';
    await wait(10);
    expect(sent.slice(2)).toEqual(isLeading ? [] : ['answer']);
  },
);

test('a link over which the other side never sends anything is kept: it carries the own voice', async () => {
  direction = 'sendonly';
  createLink(true);
  for (let second = 0; second < 40; second++) {
    await wait(1);
    const connection = connections.at(-1)!;
    if (connection.signalingState === 'stable') continue;
    receive('answer');
    await wait(1);
    connection.connectionState = 'connected';
  }
  expect(sent.filter((word) => word !== 'offer')).toEqual(['bye', 'bye', 'bye']);
  expect([connections.length, link.isConnected]).toEqual([4, true]);
});
