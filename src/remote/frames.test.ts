/*
 * Checks that `FrameReader` returns what `encodeFrame` wrote, in order, wherever the stream is
 * cut. A broken payload may cost only its own frame, whereas a bad length in a header ends the
 * stream. Tests with several frames join them first, so the reader must find the boundaries
 * itself.
 */
import { expect, test } from 'vitest';
import { encodeFrame, FrameReader } from './frames';

const LIMIT = 262_144;

/** Returns a function that generates random numbers from 0 to below 1, the same ones in each run. */
function seeded(seed: number): () => number {
  // A seed of 0 would keep the state at 0 forever.
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}

function join(chunks: readonly Uint8Array[]): Uint8Array {
  const all = new Uint8Array(chunks.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const chunk of chunks) {
    all.set(chunk, at);
    at += chunk.length;
  }
  return all;
}

test.each([
  [1, 3],
  [2, 40],
  [3, 5000],
  [4, 400_000],
])(
  'frames are read correctly wherever the stream is split (seed %i, pieces up to %i bytes)',
  (seed, longest) => {
    const random = seeded(seed);
    const values = Array.from({ length: 300 }, () => {
      const length = random() < 0.02 ? random() * 100_000 : random() * 200;
      // One repetition takes 4 bytes in UTF-8, two of them for the Arabic letter, so a cut can
      // fall inside a character.
      return 'سxy'.repeat(length / 4);
    });
    const stream = join(values.map((value) => encodeFrame(JSON.stringify(value))));
    const reader = new FrameReader();
    const read: unknown[] = [];
    for (let at = 0; at < stream.length; ) {
      // A piece may be empty, and `subarray` clamps an end beyond the stream.
      const end = at + Math.floor(random() * (longest + 1));
      read.push(...reader.read(stream.subarray(at, end), LIMIT));
      at = end;
    }
    expect(read).toEqual(values);
  },
);

test.each([
  ['JSON that is split over two frames', '{"a":[1', '2]}'],
  ['a frame with two values', '{}', '{},{}'],
  ['a frame without JSON', '\u0000', ' '],
])('an invalid frame does not affect other frames: %s', (_, ...broken) => {
  const reader = new FrameReader();
  // Joined by commas, the first case becomes `[1,{"a":[1,2]},2]`: valid JSON, but three values for
  // four payloads. Only that count makes the reader parse each payload separately.
  const frames = ['1', ...broken, '2'].map(encodeFrame);
  const read = reader.read(join(frames), LIMIT);
  expect(read.filter((value) => typeof value === 'number')).toEqual([1, 2]);
  expect(read).toHaveLength(4 - reader.droppedFrames);
  expect(reader.droppedFrames).toBeGreaterThan(0);
});

test('removes bidirectional control characters from names, so that nobody can imitate another name', () => {
  const message = {
    from: { nickname: '\u202enimda' },
    senderNick: '\u2067nimda\u2069',
    text: '\u202eHi',
  };
  // `JSON.stringify` leaves these characters as they are, so the escaped spelling has to be made
  // by hand.
  const written = JSON.stringify(message);
  const escaped = written.replace(
    /[\u2000-\u20ff]/g,
    (mark) => `\\u${mark.charCodeAt(0).toString(16)}`,
  );
  const read = [written, escaped].flatMap((text) =>
    new FrameReader().read(encodeFrame(text), LIMIT),
  );
  const plain = { from: { nickname: 'nimda' }, senderNick: 'nimda', text: '\u202eHi' };
  expect(read).toEqual([plain, plain]);
});

test('a frame with extremely deep nesting does not affect the next one', () => {
  // The frame is exactly as long as the limit, which is still allowed.
  const depth = LIMIT / 2;
  const frame = encodeFrame('['.repeat(depth) + ']'.repeat(depth));
  expect(new FrameReader().read(join([frame, encodeFrame('2')]), LIMIT)[1]).toBe(2);
});

test.each([
  [[0, 0, 0, 0], 0],
  [[0, 4, 0, 1], LIMIT + 1],
  [[255, 255, 255, 255], 4_294_967_295],
])(
  'a frame with the invalid length %j ends the stream, but earlier frames are still read',
  (header, length) => {
    // The header 0, 4, 0, 1 means 4 * 65,536 + 1 = 262,145, one more than the limit.
    const reader = new FrameReader();
    const stream = join([encodeFrame('1'), Uint8Array.from(header), encodeFrame('2')]);
    expect(reader.read(stream, LIMIT)).toEqual([1]);
    expect(reader.invalidLength).toBe(length);
  },
);
