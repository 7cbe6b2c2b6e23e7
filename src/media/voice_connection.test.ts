/*
 * Runs a VoiceConnection against a fake relay and a fake clock. Commands go in through
 * handleCommand and microphone frames through a message port; results are read from the packets
 * the relay received, the emitted events and the frames played. The setup opens a connection
 * before each test. A test reconnects by dropping the relay and calling open() again, which puts a
 * new peer behind the same VoiceConnection, so whatever persists must come from the connection's
 * own state.
 */
import { createHmac } from 'node:crypto';
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeClock } from '../platform/fake/clock';
import { FakeUdpPeer } from '../platform/fake/network';
import { type VoiceCommand, VoiceConnection, type VoiceEvent } from './voice_connection';
import { readVoiceKeys } from './voice_packets';

/**
 * 16 bytes, the shortest key that readVoiceKeys accepts.
 */
const KEY = '00112233445566778899aabbccddeeff';
const SESSION = '0f1e2d3c4b5a69788796a5b4c3d2e1f0';
const RELAY_PORT = 43_000;

let relay: FakeUdpPeer;
let clock: FakeClock;
let events: VoiceEvent[];
let connection: VoiceConnection;
let microphone: MessagePort;
/** The first sample of each played frame. */
let played: number[];

beforeEach(() => {
  events = [];
  played = [];
  clock = new FakeClock();
  connection = new VoiceConnection(
    async () => relay.socket,
    clock,
    (event) => events.push(event),
  );
  const input = new MessageChannel();
  const output = new MessageChannel();
  microphone = input.port1;
  // Muting the output posts null instead of a frame, which is skipped here.
  output.port1.onmessage = ({ data }) => data && played.push(data[0]);
  connection.handleCommand({ type: 'microphone', port: input.port2 });
  connection.handleCommand({ type: 'loudspeaker', port: output.port2 });
  return open();
});

async function open(): Promise<void> {
  relay = new FakeUdpPeer();
  // With 12 tag bytes, samples start at offset 25 + 12 = 37, the number used in the tests below.
  const keys = readVoiceKeys({ udpKeyHex: KEY, sidBinHex: SESSION, tagBytes: '12' });
  connection.handleCommand({ type: 'open', host: 'relay.test', port: RELAY_PORT, keys });
  await vi.waitFor(() => expect(events.at(-1)?.type).toBe('opened'));
}

/** A packet in the relay's format. */
function packetOf(sample: number, { kind = 1, flags = 0, key = KEY } = {}): Uint8Array {
  // 4 bytes of magic, version and kind, 16 of session id, 4 of packet number (1 here) and 1 of
  // flags make the 25-byte header.
  const header = Buffer.from(`4b51020${kind}${SESSION}000000010${flags}`, 'hex');
  const sound = Buffer.from(new Int16Array(480).fill(sample).buffer);
  const tag = createHmac('sha256', Buffer.from(key, 'hex')).update(header).update(sound).digest();
  return Buffer.concat([header, tag.subarray(0, 12), sound]);
}

/**
 * Signed with the wrong key but otherwise well formed, so read() returns it with isGenuine false
 * instead of null.
 */
const forgedPacket = (sample: number) => packetOf(sample, { key: SESSION });

test('sends signed packets in order, and continues their numbering after a reconnect', async () => {
  for (const sample of [1, 2, 3]) microphone.postMessage(new Int16Array(480).fill(sample));
  await vi.waitFor(() => expect(relay.received).toHaveLength(3));
  const sent = relay.received.map(({ bytes }) => Buffer.from(bytes));
  expect(sent.map((bytes) => [bytes.readUInt32BE(20), bytes.readInt16LE(37)])).toEqual([
    [1, 1],
    [2, 2],
    [3, 3],
  ]);
  expect(sent[0]).toEqual(Buffer.from(packetOf(1)));

  relay.drop();
  expect(events.at(-1)).toEqual({ type: 'closed' });
  // The probe can't be sent now, so it doesn't use up a packet number.
  connection.handleCommand({ type: 'probe' });
  // Lets the queued transmit run; it finds no relay and returns before packets.write() takes a
  // number.
  await clock.advance(0);
  await open();
  connection.handleCommand({ type: 'probe' });
  await vi.waitFor(() => expect(relay.received).toHaveLength(1));
  const probe = Buffer.from(relay.received[0]!.bytes);
  // A bare header and tag, numbered 4 after the three frames because the VoicePackets object
  // outlives the socket.
  expect([probe.length, probe.readUInt32BE(20), probe[24]]).toEqual([37, 4, 1]);
});

test('muting the sound and giving way to other traffic still apply after a reconnect', async () => {
  connection.handleCommand({ type: 'mute', input: false, output: true });
  connection.handleCommand({ type: 'yield', isYielding: true });
  expect(relay).toMatchObject({ isClientListening: false, isYielding: true });
  relay.drop();
  await open();
  // This is a new peer, so open() must have applied the stored settings to it.
  expect(relay).toMatchObject({ isClientListening: false, isYielding: true });
  connection.handleCommand({ type: 'mute', input: false, output: false });
  expect(relay.isClientListening).toBe(true);
});

test('discards speech with an invalid signature once the relay has sent validly signed speech', async () => {
  // The relay returns this phone's own probe unchanged.
  relay.send(packetOf(0, { flags: 1 }), RELAY_PORT);
  // Still played, because no signed speech has arrived and the signed probe before it doesn't
  // count.
  relay.send(forgedPacket(1), RELAY_PORT);
  relay.send(packetOf(2), RELAY_PORT);
  relay.send(forgedPacket(3), RELAY_PORT);
  relay.send(packetOf(4, { flags: 1 }), RELAY_PORT);
  relay.send(packetOf(5, { kind: 3 }), RELAY_PORT);
  relay.send(packetOf(6), RELAY_PORT + 1);
  // Packets are handled in order, so once 7 is played, the fate of those before it is settled.
  relay.send(packetOf(7), RELAY_PORT);
  await vi.waitFor(() => expect(played).toEqual([1, 2, 7]));
});

test('reports whether the relay has never responded, is responding, or has stopped responding', async () => {
  const reports = () => events.flatMap((event) => (event.type === 'relay' ? [event.state] : []));
  // Covers five 12-second checks; only the first reports, since a silent relay stays silent until
  // a packet arrives.
  await clock.advance(60_000);
  expect(reports()).toEqual(['silent']);
  // The relay's state is also reported while the room is muted.
  connection.handleCommand({ type: 'mute', input: false, output: true });
  relay.send(packetOf(1), RELAY_PORT);
  await clock.advance(60_000);
  // The relay hasn't answered any probes yet, so its silence means nothing while nobody speaks.
  expect(reports()).toEqual(['silent', 'responding']);
  // Now answersProbes is set, so the next check turns "responding" into "probed" and the one after
  // reports "lost".
  relay.send(packetOf(0, { flags: 1 }), RELAY_PORT);
  await clock.advance(60_000);
  expect(reports()).toEqual(['silent', 'responding', 'lost']);
  relay.send(packetOf(2), RELAY_PORT);
  expect(reports()).toEqual(['silent', 'responding', 'lost', 'responding']);
});

test.each<[string, VoiceCommand]>([
  ['muted', { type: 'mute', input: true, output: false }],
  ['closed', { type: 'microphone', port: null }],
])('a %s microphone sends nothing and has an input level of 0', async (_, order) => {
  const frame = new Int16Array(480).fill(32_767);
  const level = () => events.findLast((event) => event.type === 'traffic')?.traffic.inputLevel;
  microphone.postMessage(frame);
  // The first frame is reported at once, because 0 captured frames is a multiple of
  // FRAMES_PER_REPORT.
  await vi.waitFor(() => expect(level()).toBe(42));
  connection.handleCommand(order);
  microphone.postMessage(frame);
  connection.handleCommand({ type: 'probe' });
  await vi.waitFor(() => expect(relay.received).toHaveLength(2));
  // A frame would take 37 + 960 = 997 bytes, so the packet after the first frame is the probe.
  expect(relay.received[1]!.bytes).toHaveLength(37);
  expect(level()).toBe(0);
});

// Tag lengths are clamped to 4–16 and default to 8. Separators are ignored, and 31 hex digits give
// only 15 bytes, which is rejected.
test.each([
  [{ tagBytes: 2 }, { tagBytes: 4 }],
  [{ tagBytes: 40 }, { tagBytes: 16 }],
  [{ tagBytes: 'x' }, { tagBytes: 8 }],
  [{ sidBinHex: SESSION.replace(/../g, '$&:') }, { tagBytes: 8 }],
  [{ sidBinHex: SESSION.slice(1) }, 'Bad V2 sidBinHex length'],
  [{ udpKeyHex: undefined }, 'Bad V2 udpKeyHex length'],
])('reading voice keys with %j results in %j', (given, expected) => {
  const read = () => readVoiceKeys({ udpKeyHex: KEY, sidBinHex: SESSION, ...given });
  if (typeof expected === 'string') expect(read).toThrow(expected);
  else expect(read()).toMatchObject(expected);
});
