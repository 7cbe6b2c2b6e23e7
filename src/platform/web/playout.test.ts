/*
 * Simulates speech arriving at a `Playout` without waiting in real time: the number of played
 * samples is the clock, and frames are pushed once their arrival time has passed. Each frame
 * carries a recognizable value, so the output tells which frame is heard and how late. The delay
 * after drift, loss or a stall is compared with that of an undisturbed run.
 */
import { expect, test } from 'vitest';
import { FRAME_SAMPLES, SPEECH_RATE } from '../live_sound';
import { Playout } from './playout';

const FRAME_MS = 60;
const QUANTUM = 128;
/** Each frame is of one value of its own, which comes round after this many frames. */
const VALUES = 30;

interface Course {
  readonly seconds: number;
  /** How much faster the speaker's clock runs, in parts of a million. */
  readonly drift?: number;
  readonly isLost?: (frame: number) => boolean;
  /** When a frame arrives after it was spoken. */
  readonly delayOf?: (frame: number) => number;
  readonly isPause?: (frame: number) => boolean;
}

/** Plays speech through and measures how long after its arrival on time it sounds at the end. */
function delayAfter(course: Course): number {
  const { seconds, drift = 0, isLost, delayOf = () => 0, isPause } = course;
  const playout = new Playout();
  const output = new Float32Array(QUANTUM);
  // With a drift of 300, frame 60,000 is spoken at about 3,598,920 ms instead of 3,600,000, so an
  // hour brings 1,080 ms of surplus speech.
  const spokenAt = (frame: number) => (frame * FRAME_MS) / (1 + drift / 1e6);
  const delays: number[] = [];
  let next = 0;
  for (let played = 0; played < seconds * SPEECH_RATE; played += QUANTUM) {
    const now = (played / SPEECH_RATE) * 1000;
    for (; spokenAt(next) + delayOf(next) <= now; next++) {
      const value = isPause?.(next) ? 0 : 1000 * (1 + (next % VALUES));
      if (!isLost?.(next)) playout.push(new Int16Array(FRAME_SAMPLES).fill(value));
    }
    playout.fill(output);
    const heard = Math.round((output[0]! * 32768) / 1000) - 1;
    if (heard < 0 || now < (seconds - 10) * 1000) continue;
    // The value gives the frame only modulo 30, so this takes the latest match among the frames
    // due so far: if the last is 64 and 2 is heard, the frame is 62. A delay of 30 frames (1.8 s)
    // or more would look shorter.
    const frame = next - 1 - ((next - 1 - heard + VALUES) % VALUES);
    delays.push(now - spokenAt(frame));
  }
  return Math.max(...delays);
}

const usual = delayAfter({ seconds: 20 });

test('speech begins once enough is gathered', () => {
  expect(usual).toBeLessThanOrEqual(4 * FRAME_MS + (QUANTUM / SPEECH_RATE) * 1000);
});

test.each<[string, Course]>([
  ['an hour with a speaker whose clock is fast', { seconds: 3600, drift: 300 }],
  ['an hour with a speaker whose clock is slow', { seconds: 3600, drift: -300 }],
  ['losing 50 packets in 1,000', { seconds: 120, isLost: (frame) => frame % 20 === 7 }],
  [
    'a network that stood still for a second',
    {
      seconds: 30,
      // Frame 100 is held up for 1,000 ms and each later one for 60 ms less, so frames 100 to 116
      // all arrive at 7,000 ms.
      delayOf: (frame) => Math.max(0, 1000 - Math.abs(frame - 100) * FRAME_MS),
      isPause: (frame) => frame % 20 < 6,
    },
  ],
])('the delay is no longer after %s', (_, course) => {
  expect(delayAfter(course) - usual).toBeLessThan(FRAME_MS);
});

test('short speech is heard to its end, and nothing after it', () => {
  const playout = new Playout();
  const play = (seconds: number) => {
    const output = new Float32Array(seconds * SPEECH_RATE);
    for (let at = 0; at < output.length; at += QUANTUM) {
      playout.fill(output.subarray(at, at + QUANTUM));
    }
    // 10,000 / 32,768 is about 0.305, just above the threshold.
    return output.filter((sample) => sample > 0.3).length;
  };
  playout.push(new Int16Array(FRAME_SAMPLES).fill(10_000));
  // A precision of -1 accepts a difference of less than 5 samples.
  expect(play(1)).toBeCloseTo(FRAME_SAMPLES, -1);
  expect(play(1)).toBe(0);
});
