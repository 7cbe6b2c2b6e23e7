import { expect, test } from 'vitest';
import { readDatagram, writeDatagram } from './datagram_message';

const FRAME_SAMPLES = 480;
const FRAMES = 20;

/** Returns a generator of reproducible random numbers, evenly distributed from 0 to 1. */
function noiseFrom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
}

/** Synthesizes a vowel from pulses that resonate as in a mouth, with some noise for the breath. */
function vowel(loudness: number): Int16Array {
  const noise = noiseFrom(1);
  const mouth = [500, 1500, 2500].map((pitch) => ({
    turn: (2 * Math.PI * pitch) / 8000,
    at: [0, 0],
  }));
  return Int16Array.from({ length: FRAMES * FRAME_SAMPLES }, (_, i) => {
    let sound = (i % 64 === 0 ? loudness : 0) + noise() * 0.01 * loudness;
    for (const { turn, at } of mouth) {
      sound += 1.8 * Math.cos(turn) * at[0]! - 0.81 * at[1]!;
      at.unshift(sound);
    }
    return sound;
  });
}

function voicePackets(samples: Int16Array, tagBytes: number): Uint8Array[] {
  const noise = noiseFrom(2);
  return Array.from({ length: FRAMES }, (_, i) => {
    const packet = new Uint8Array(25 + tagBytes + 2 * FRAME_SAMPLES).map(() => 256 * noise());
    const frame = samples.slice(i * FRAME_SAMPLES, (i + 1) * FRAME_SAMPLES);
    packet.set(new Uint8Array(frame.buffer), 25 + tagBytes);
    return packet;
  });
}

/** Packs and unpacks the datagrams. Returns the ratio of the packed size to the original size. */
function roundTrip(datagrams: readonly Uint8Array[]): number {
  let [before, after] = [0, 0];
  for (const datagram of datagrams) {
    const message = writeDatagram(43_000, datagram, true);
    const read = readDatagram(message, true);
    // Compared as strings, which is a hundred times as fast.
    expect(`${read?.port}: ${read?.datagram}`).toBe(`43000: ${datagram}`);
    before += datagram.length;
    after += message.length;
  }
  return after / before;
}

test.each([4, 7, 8, 16])(
  'losslessly compresses speech datagrams that start with a %i-byte tag',
  (tagBytes) => {
    expect(roundTrip(voicePackets(vowel(2000), tagBytes))).toBeLessThan(0.7);
    expect(roundTrip(voicePackets(vowel(0), tagBytes))).toBeLessThan(0.2);
  },
);

test('packing a datagram without speech preserves its content, and adds at most four bytes', () => {
  const noise = noiseFrom(3);
  const datagrams = [0, 1, 2, 3, 40, 41, 42, 43, 44, 45, 46, 200, 993, 1400, 65_507].flatMap(
    (length) => [
      new Uint8Array(length).map(() => 256 * noise()),
      // A sound that alternates between the loudest samples as fast as possible.
      new Uint8Array(length).map((_, i) => (i & 2 ? 0x7f : 0x80)),
      new Uint8Array(length).map((_, i) => (noise() < 0.05 ? 256 * noise() : i >> 6)),
    ],
  );
  for (const datagram of datagrams) {
    roundTrip([datagram]);
    expect(writeDatagram(1, datagram, true).length).toBeLessThanOrEqual(datagram.length + 4);
  }
});

test('invalid messages cause no errors, and never expand into large datagrams', () => {
  const noise = noiseFrom(4);
  const [whole] = voicePackets(vowel(2000), 8).map((packet) => writeDatagram(1, packet, true));
  const broken = Array.from({ length: 10_000 }, (_, i) => {
    const message =
      i % 2 ? whole!.slice(0, noise() * whole!.length) : new Uint8Array(400 * noise());
    const start = i % 4 < 2 ? 0 : 44;
    return message.map((byte, at) => (at >= start && noise() < 0.1 ? 256 * noise() : byte));
  });
  for (const message of broken) {
    const length = readDatagram(message, true)?.datagram.length ?? 0;
    expect(length).toBeLessThanOrEqual(16 * message.length);
  }
  // An eight-byte message that claims to contain the longest possible datagram.
  expect(readDatagram(Uint8Array.of(0, 1, 255, 255, 0, 0, 0, 0), true)).toBeNull();
  expect(readDatagram(new Uint8Array(1), true)).toBeNull();
});
