/*
 * Tests both limits of AudioFlowControl on their own. The simulation leaves nothing buffered, so
 * only unconfirmed audio can fill the flow; the last test doesn't yield, so only the waiting audio
 * counts.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { AudioFlowControl } from './audio_flow_control';

const FRAME_BYTES = 1000;
const FRAME_MS = 60;

beforeEach(() => void vi.useFakeTimers());

/**
 * Simulates half a minute of speech. Returns the share that was sent, and how long the last mark took to
 * be confirmed, in ms.
 */
function simulate(latencyMs: number, bytesPerMs: number): { sent: number; markDelay: number } {
  let [frames, markDelay, freeAt] = [0, 0, 0];
  const mark = (sent: number) => {
    const at = performance.now();
    // A mark queues behind the audio sent before it, so it arrives once the connection is free,
    // plus the latency.
    const arrival = Math.max(freeAt, at) + latencyMs;
    setTimeout(() => {
      markDelay = performance.now() - at;
      flow.confirm(sent);
    }, arrival - at);
  };
  const flow = new AudioFlowControl(() => 0, FRAME_BYTES, mark);
  flow.isYielding = true;
  for (let ms = 0; ms < 30_000; ms += FRAME_MS) {
    if (!flow.isFull) {
      frames += FRAME_MS;
      // Must come before `add`, which may call `mark` at once, and that reads `freeAt`. At 8 bytes
      // per ms, a frame of 60 ms takes 125 ms to send, hence a share of about 0.5.
      freeAt = Math.max(freeAt, performance.now()) + FRAME_BYTES / bytesPerMs;
      flow.add(FRAME_BYTES, FRAME_BYTES);
    }
    vi.advanceTimersByTime(FRAME_MS);
  }
  return { sent: frames / 30_000, markDelay };
}

test.each([
  ['fast', 50, 50, 1],
  ['distant', 500, 50, 1],
  ['barely fast enough', 100, 17, 1],
  ['too slow', 100, 8, 0.5],
])(
  'a connection that is %s carries as much audio as it can without a long delay',
  (_, latencyMs, bytesPerMs, share) => {
    const { sent, markDelay } = simulate(latencyMs, bytesPerMs);
    expect(sent).toBeCloseTo(share, 1);
    expect(markDelay).toBeLessThan(1800);
  },
);

test('limits how many seconds of audio wait to be sent, whether or not the audio is compressed', () => {
  let waiting = 0;
  const flow = new AudioFlowControl(
    () => waiting,
    16 * FRAME_BYTES,
    () => {},
  );
  const fill = (...sizes: readonly number[]) => {
    let frames = 0;
    for (; !flow.isFull; frames++) {
      const packed = sizes[frames % sizes.length]!;
      flow.add(FRAME_BYTES, packed);
      waiting += packed;
    }
    return frames;
  };
  // Sixteen frames are exactly the limit of 16,000 bytes, which isn't full yet; the seventeenth
  // exceeds it.
  expect(fill(FRAME_BYTES)).toBe(17);
  waiting = 0;
  expect(fill(100, 600)).toBe(17);
  // The connection sends eight frames.
  waiting -= 4 * (100 + 600);
  // Nine frames still wait, 9,000 bytes before packing, so eight more make 17,000.
  expect(fill(100)).toBe(8);
});
