/*
 * Encodes 50,000 JSON messages as frames, joins them into one byte stream and cuts it at random
 * places. Each round parses the plain texts, then feeds the chunks to a new Transport through a
 * fake TCP connection. The texts and chunks are the same in all rounds, so the best times can be
 * divided by each other. Memory that is still held after reading is reported beside that ratio.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { fakePlatform } from '../../src/platform/fake/fake_platform';
import { reply } from '../../src/platform/fake/network';
import type { Network, TcpListener } from '../../src/platform/network';
import { setPlatform } from '../../src/platform/platform';
import { encodeFrame } from '../../src/remote/frames';
import { Transport } from '../../src/remote/transport';
import { atMost } from './limits';

const ENVELOPES = 50_000;
const ROUNDS = 25;

/**
 * Compares the time for reading messages from randomly split chunks with
 * that of JSON.parse for the same messages.
 */
export async function run(): Promise<void> {
  const texts = Array.from({ length: ENVELOPES }, (_, i) => JSON.stringify(message(i)));
  // Not a Buffer, because pages receive a plain Uint8Array.
  const stream = Uint8Array.from(Buffer.concat(texts.map(encodeFrame)));
  const chunks = splitRandomly(stream);
  // Only the best round counts, since other load on the machine can only slow rounds down.
  let bestParsing = Number.POSITIVE_INFINITY;
  let bestReading = Number.POSITIVE_INFINITY;
  let retainedBytes = 0;
  for (let round = 0; round < ROUNDS; round++) {
    const parsing = measure(() => {
      for (const text of texts) {
        JSON.parse(text);
      }
    });
    bestParsing = Math.min(bestParsing, parsing);
    const { receive, received } = await connection();
    const before = usedBytes();
    // There is no await from here to the check of received(), so only messages that are delivered
    // synchronously from onData count.
    const reading = measure(() => chunks.forEach(receive));
    bestReading = Math.min(bestReading, reading);
    // Unlike the times, this keeps the worst round. The chunks existed before the first reading,
    // so they don't add to the difference.
    retainedBytes = Math.max(retainedBytes, usedBytes() - before);
    if (received() !== ENVELOPES) {
      throw new Error(`${received()} of ${ENVELOPES} envelopes were read`);
    }
  }
  const ratio = bestReading / bestParsing;
  console.log(
    `Reading ${ENVELOPES} envelopes: ${ratio.toFixed(2)} x JSON.parse (${atMost(2, ratio)}), ` +
      `${Math.round(retainedBytes / 1024)} kB kept of ${Math.round(stream.length / 1024)} kB`,
  );
}

/** A typical message in a busy room: every fourth is a typing notification, the others are chat lines. */
function message(i: number): object {
  // The ids of guests have 10 to 16 digits.
  const nameId = (i % 3 ? 4_000_000_000_000_000 : 1_900_000_000) + i;
  const from = { nameId, nickname: 'محمد', type: 0, fileType: '0' };
  const base = { roomNo: '1001', from, eventId: String(1_766_000_000_000_000 + i) };
  // Multiples of 4 become typing notifications, which use only the base, so chat lines repeat the
  // text 1, 2, 3, 5, 6 or 7 times.
  const line = { ...base, id: crypto.randomUUID(), text: 'السلام عليكم '.repeat(i % 8) };
  return i % 4
    ? { v: 2, op: 'CHAT_MSG', data: line, ts: 1_766_000_000_000 + i }
    : { v: 2, op: 'TYPING', data: base, ts: 1_766_000_000_000 + i };
}

function splitRandomly(stream: Uint8Array): Uint8Array[] {
  const chunks: Uint8Array[] = [];
  for (let at = 0; at < stream.length; ) {
    // A chunk has 1 to 16,384 bytes, so the loop always advances. The last end may lie beyond the
    // stream, where subarray stops at the stream's end.
    const end = at + 1 + Math.floor(Math.random() * 16_384);
    chunks.push(stream.subarray(at, end));
    at = end;
  }
  return chunks;
}

// The flag must be set before the new context is created, since only contexts created afterwards
// have a gc function.
setFlagsFromString('--expose-gc');
const collectGarbage: () => void = runInNewContext('gc');

function usedBytes(): number {
  collectGarbage();
  const { heapUsed, arrayBuffers } = process.memoryUsage();
  // The contents of array buffers lie outside the heap, so heapUsed alone would miss bytes that a
  // reader keeps.
  return heapUsed + arrayBuffers;
}

function measure(work: () => void): number {
  const start = performance.now();
  work();
  return performance.now() - start;
}

async function connection() {
  let listener!: TcpListener;
  const connectTcp: Network['connectTcp'] = async (_host, _port, _timeout, newListener) => {
    listener = newListener;
    return { write() {}, destroy() {}, close: async () => {} };
  };
  const device = fakePlatform();
  device.network.onHttp = () => reply({ data: {} });
  // The platform must be in place before the transport connects, because the listener that receive
  // uses is only captured when connectTcp is called.
  setPlatform({ ...device, network: Object.assign(device.network, { connectTcp }) });
  const transport = new Transport();
  await transport.connect();
  let count = 0;
  transport.messages.listen({ onMessage: () => count++ });
  return { receive: (bytes: Uint8Array) => listener.onData(bytes), received: () => count };
}
