import { expect, test } from 'vitest';
import { SpeechMixer } from './speech_mixer';

const FRAME_MS = 60;
const ANN = 1;
const BEN = 100;

interface Scenario {
  /** Delay between Ann's and Ben's frames, in ms. If missing, only Ann speaks. */
  readonly benDelay?: number;
  readonly isLost?: (frame: number) => boolean;
  /** The start and end, in ms, of a period in which nothing arrives. */
  readonly stall?: readonly [from: number, until: number];
}

/** Simulates ten seconds of speech. Returns the sample values that were played after the first two seconds. */
function playedValues({ benDelay, isLost, stall = [0, 0] }: Scenario): Set<number> {
  const frames = Array.from({ length: 170 }, (_, i) => {
    // Packets never arrive exactly on time.
    const jitter = (i * 7) % 20;
    const ann = { at: i * FRAME_MS + jitter, value: ANN };
    const ben = { at: i * FRAME_MS + (benDelay ?? 0) + 20 - jitter, value: BEN };
    return [ann, ...(benDelay === undefined || isLost?.(i) ? [] : [ben])];
  });
  const [from, until] = stall;
  const arrivals = frames
    .flat()
    .map(({ at, value }) => ({ at: at >= from && at < until ? until : at, value }))
    .sort((one, other) => one.at - other.at);
  let now = 0;
  const played = new Set<number>();
  const mix = new SpeechMixer({ now: () => now }, (frame) => {
    if (now > 2000 && frame) played.add(frame[0]!);
  });
  for (const { at, value } of arrivals) {
    now = at;
    mix.add(new Int16Array(480).fill(value));
  }
  return played;
}

test.each<[string, Scenario, number[]]>([
  ['one speaker', {}, [ANN]],
  ['one speaker after a network stall', { stall: [3000, 7000] }, [ANN]],
  ['two speakers', { benDelay: 0 }, [ANN + BEN]],
  ['two speakers whose frames alternate', { benDelay: 30 }, [ANN + BEN]],
  [
    'two speakers, one of whom loses packets',
    { benDelay: 10, isLost: (i) => i % 20 === 7 },
    [ANN + BEN, ANN],
  ],
])('mixes frames that were spoken at the same time: %s', (_, scenario, expected) => {
  expect(playedValues(scenario)).toEqual(new Set(expected));
});

test('limits the sum of two loud voices to the largest possible sample value', () => {
  let now = 0;
  let loudest = 0;
  const mix = new SpeechMixer({ now: () => now }, (frame) => {
    if (frame) loudest = Math.max(loudest, frame[0]!);
  });
  for (; now < 5000; now += FRAME_MS / 2) mix.add(new Int16Array(480).fill(20_000));
  expect(loudest).toBe(32_767);
});
