import { expect, test } from 'vitest';
import { FRAME_SAMPLES, SPEECH_RATE } from '../live_sound';
import { JitterBuffer } from './jitter_buffer';

const FRAME_MS = 60;
const QUANTUM = 128;
/** Frames are identified by their sample value, which repeats after this many frames. */
const VALUES = 30;

interface Scenario {
  readonly seconds: number;
  /** How much faster the sender's clock runs, in parts per million. */
  readonly drift?: number;
  readonly isLost?: (frame: number) => boolean;
  /** The delay, in ms, between speaking a frame and its arrival. */
  readonly delayOf?: (frame: number) => number;
  readonly isPause?: (frame: number) => boolean;
}

/**
 * Plays speech and measures, in ms, the longest delay between speaking and hearing during the last ten
 * seconds, and the total silence after the first second.
 */
function measure(scenario: Scenario): { delay: number; silence: number } {
  const { seconds, drift = 0, isLost, delayOf = () => 0, isPause } = scenario;
  const buffer = new JitterBuffer();
  const output = new Float32Array(QUANTUM);
  const spokenAt = (frame: number) => (frame * FRAME_MS) / (1 + drift / 1e6);
  const delays: number[] = [];
  let silence = 0;
  let next = 0;
  for (let played = 0; played < seconds * SPEECH_RATE; played += QUANTUM) {
    const now = (played / SPEECH_RATE) * 1000;
    for (; spokenAt(next) + delayOf(next) <= now; next++) {
      const value = isPause?.(next) ? 0 : 1000 * (1 + (next % VALUES));
      if (!isLost?.(next)) buffer.push(new Int16Array(FRAME_SAMPLES).fill(value));
    }
    buffer.fill(output);
    const heard = Math.round((output[0]! * 32768) / 1000) - 1;
    if (heard < 0 && now > 1000) silence += (QUANTUM / SPEECH_RATE) * 1000;
    if (heard < 0 || now < (seconds - 10) * 1000) continue;
    const frame = next - 1 - ((next - 1 - heard + VALUES) % VALUES);
    delays.push(now - spokenAt(frame));
  }
  return { delay: Math.max(...delays), silence };
}

/** Delays all frames from the second before the given frame, so that they arrive together with it. */
const delayedUntil = (last: number) => (frame: number) =>
  frame <= last && frame > last - 1000 / FRAME_MS ? (last - frame) * FRAME_MS : 0;

const usualDelay = measure({ seconds: 20 }).delay;

test('playback starts as soon as enough speech is buffered', () => {
  expect(usualDelay).toBeLessThanOrEqual(4 * FRAME_MS + (QUANTUM / SPEECH_RATE) * 1000);
});

test.each<[string, Scenario]>([
  ['an hour with a sender whose clock is fast', { seconds: 3600, drift: 300 }],
  ['an hour with a sender whose clock is slow', { seconds: 3600, drift: -300 }],
  ['losing 50 packets in 1,000', { seconds: 120, isLost: (frame) => frame % 20 === 7 }],
  [
    'frames have piled up before playback starts',
    { seconds: 15, delayOf: delayedUntil(10), isPause: (frame) => frame % 20 < 6 },
  ],
  [
    'the network has stalled for a second',
    {
      seconds: 30,
      delayOf: delayedUntil(100),
      isPause: (frame) => frame % 20 < 6,
    },
  ],
])("the playback delay doesn't increase after %s", (_, scenario) => {
  expect(measure(scenario).delay - usualDelay).toBeLessThan(FRAME_MS);
});

test('after one audible interruption, the buffer is large enough to hide later ones of the same length', () => {
  const first = measure({ seconds: 30, delayOf: delayedUntil(100) }).silence;
  expect(first).toBeLessThan(1000);
  const delayOf = (frame: number) =>
    delayedUntil(100)(frame) + delayedUntil(200)(frame) + delayedUntil(300)(frame);
  expect(measure({ seconds: 30, delayOf }).silence).toBe(first);
});

const LOUD = new Int16Array(FRAME_SAMPLES).fill(10_000);

/** Plays for this many seconds, and returns the number of audible samples. */
function play(buffer: JitterBuffer, seconds: number): number {
  const output = new Float32Array(seconds * SPEECH_RATE);
  for (let at = 0; at < output.length; at += QUANTUM) {
    buffer.fill(output.subarray(at, at + QUANTUM));
  }
  return output.filter((sample) => sample > 0.3).length;
}

test('plays short speech to the end, then stays silent', () => {
  const buffer = new JitterBuffer();
  buffer.push(LOUD);
  expect(play(buffer, 1)).toBeCloseTo(FRAME_SAMPLES, -1);
  expect(play(buffer, 1)).toBe(0);
});

test('clearing the jitter buffer resets the delay that earlier interruptions have caused', () => {
  const buffer = new JitterBuffer();
  const push = (count: number) => {
    for (let i = 0; i < count; i++) buffer.push(LOUD);
  };
  push(4);
  play(buffer, 1);
  push(20);
  play(buffer, 2);
  buffer.clear();
  push(4);
  expect(play(buffer, 0.1)).toBeGreaterThan(0);
});
