/*
 * Sends frames through a `SoundFlow` over a simulated line with a trip time and a rate, then
 * checks how much speech went out and how late marks arrive. The loop moves the fake clock by
 * hand.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { SoundFlow } from './sound_flow';

const FRAME_BYTES = 1000;
const FRAME_MS = 60;

beforeEach(() => void vi.useFakeTimers());

/** Speaks for half a minute over a line; returns the share that went out, and how long the last mark took. */
function speak(tripMs: number, bytesAMs: number): { sent: number; trip: number } {
  let [frames, trip, freeAt] = [0, 0, 0];
  const flow = new SoundFlow(() => {
    const at = performance.now();
    const arrival = Math.max(freeAt, at) + tripMs;
    setTimeout(() => {
      trip = performance.now() - at;
      flow.noteAnswer();
    }, arrival - at);
  });
  for (let ms = 0; ms < 30_000; ms += FRAME_MS) {
    if (!flow.isFull) {
      frames += FRAME_MS;
      // The line carries one frame after another. At 8 bytes per ms a frame occupies it for 125
      // ms, though the next one is due after 60 ms.
      freeAt = Math.max(freeAt, performance.now()) + FRAME_BYTES / bytesAMs;
      flow.add(FRAME_BYTES);
    }
    vi.advanceTimersByTime(FRAME_MS);
  }
  return { sent: frames / 30_000, trip };
}

test.each([
  ['near', 50, 50],
  ['far', 500, 50],
  ['just wide enough', 100, 17],
])('all of it goes over a line that is %s', (_, tripMs, bytesAMs) => {
  // A precision of -3 accepts any difference below 500 ms.
  expect(speak(tripMs, bytesAMs)).toEqual({ sent: 1, trip: expect.closeTo(tripMs, -3) });
});

test('a line that is too narrow gets what it can take, and nothing waits there for long', () => {
  const { sent, trip } = speak(100, 8);
  // Speech needs about 16.7 bytes per ms and the line carries 8, a share of 0.48. That is within
  // the 0.05 accepted here.
  expect(sent).toBeCloseTo(0.5, 1);
  expect(trip).toBeLessThan(1800);
});
