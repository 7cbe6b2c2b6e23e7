/*
 * Feeds the mixer frames at simulated arrival times, without real waiting. Each frame carries its
 * own number, so the output shows which frames were lost, repeated or reordered, and the number of
 * moments shows how long playback takes.
 */
import { expect, test } from 'vitest';
import { VoiceMixer } from './voice_mixer';

const FRAME_MS = 60;
const SECONDS = 60;
const COUNT = (SECONDS * 1000) / FRAME_MS;

type Delay = (frame: number) => number;

/**
 * Simulates that Omar and Mona speak for a minute, in sentences. Returns which frames are sent,
 * and how long they take.
 */
function simulate(delays: Record<string, Delay>): {
  heardFrames: Record<string, number[]>;
  seconds: number;
} {
  const mixer = new VoiceMixer<string>(() => true);
  const arrivals = Object.entries(delays).flatMap(([speaker, delayOf]) => {
    let latest = 0;
    return Array.from({ length: COUNT }, (_, number) => {
      // A frame can't overtake the one before it. With the stalling delay, frame 25 arrives at
      // 1500 + 175 = 1675 ms, so frames 26 and 27, due at 1560 and 1620, also arrive at 1675.
      latest = Math.max(latest, number * FRAME_MS + delayOf(number));
      return { speaker, number, at: latest };
    });
  });
  const heardFrames: Record<string, number[]> = { Omar: [], Mona: [] };
  let momentCount = 0;
  for (const { speaker, number, at: arrivesAt } of arrivals.sort(
    (one, other) => one.at - other.at,
  )) {
    const frame = Buffer.alloc(4);
    frame.writeUInt16LE(number, 0);
    // The second sample marks speech; 9000 is far above the mixer's limit for a pause.
    frame.writeInt16LE(isSpoken(number) ? 9000 : 0, 2);
    for (const moment of mixer.add(speaker, frame, arrivesAt)) {
      momentCount++;
      for (const [who, heard] of moment) {
        // Pauses are left out, because the mixer may drop them to catch up.
        if (heard.readInt16LE(2)) heardFrames[who]?.push(heard.readUInt16LE(0));
      }
    }
  }
  return { heardFrames, seconds: (momentCount * FRAME_MS) / 1000 };
}

/**
 * 40 frames of speech, then 10 of pause: 2.4 and 0.6 seconds.
 */
const isSpoken = (number: number) => number % 50 < 40;
const spokenFrames = Array.from({ length: COUNT }, (_, number) => number).filter(isSpoken);

const steady: Delay = () => 0;
/** Every fifth frame is late, and holds up the frames behind it. */
const stalling: Delay = (number) => (number % 5 === 0 ? (number * 7) % 230 : 0);
/**
 * Frames 101 to 129 all arrive at 7800 ms, the first of them 1740 ms late.
 */
const outage: Delay = (number) => (number > 100 && number < 130 ? (130 - number) * FRAME_MS : 0);

test.each<[string, Delay, Delay]>([
  ['without delays', steady, steady],
  ['over networks that stall', stalling, (number) => stalling(number + 2)],
  ['while one of them has no network for two seconds', outage, steady],
])(
  'when two people speak %s, each word is sent once, and the delay does not grow',
  (_, omar, mona) => {
    const { heardFrames, seconds } = simulate({ Omar: omar, Mona: mona });
    // Comparing with the start of the list allows only the last words to be missing, as they may
    // still be waiting in the mixer.
    expect(heardFrames).toEqual({
      Omar: spokenFrames.slice(0, heardFrames.Omar?.length),
      Mona: spokenFrames.slice(0, heardFrames.Mona?.length),
    });
    expect(Math.min(heardFrames.Omar!.length, heardFrames.Mona!.length)).toBeGreaterThan(
      spokenFrames.length - 10,
    );
    // Each moment plays for 60 ms, so at most 1016 may come from 1000 frames.
    expect(seconds).toBeLessThan(SECONDS + 1);
  },
);

test('the mixer does not wait for a speaker who has stopped', () => {
  const mixer = new VoiceMixer<string>((speaker) => speaker !== 'Omar');
  const frame = Buffer.alloc(4);
  expect(mixer.add('Omar', frame, 0)).toHaveLength(1);
  // Omar was heard 60 ms ago; if he were still speaking, Mona's frame would be held back.
  expect(mixer.add('Mona', frame, FRAME_MS)).toHaveLength(1);
});
