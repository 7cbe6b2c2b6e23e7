import { expect, test } from 'vitest';
import { VoiceMixer } from './voice_mixer';

const FRAME_MS = 60;
const SECONDS = 60;
const COUNT = (SECONDS * 1000) / FRAME_MS;

type Delay = (frame: number) => number;

/** Omar and Mona speak for a minute, in sentences. Tells which frames go out, and how long all of it takes. */
function speak(delays: Record<string, Delay>): {
  words: Record<string, number[]>;
  seconds: number;
} {
  const mixer = new VoiceMixer<string>(() => true);
  const arrivals = Object.entries(delays).flatMap(([speaker, delayOf]) => {
    let latest = 0;
    return Array.from({ length: COUNT }, (_, number) => {
      latest = Math.max(latest, number * FRAME_MS + delayOf(number));
      return { speaker, number, at: latest };
    });
  });
  const words: Record<string, number[]> = { Omar: [], Mona: [] };
  let moments = 0;
  for (const { speaker, number, at } of arrivals.sort((one, other) => one.at - other.at)) {
    const frame = Buffer.alloc(4);
    frame.writeUInt16LE(number, 0);
    frame.writeInt16LE(isWord(number) ? 9000 : 0, 2);
    for (const moment of mixer.add(speaker, frame, at)) {
      moments++;
      for (const [who, heard] of moment) {
        if (heard.readInt16LE(2)) words[who]?.push(heard.readUInt16LE(0));
      }
    }
  }
  return { words, seconds: (moments * FRAME_MS) / 1000 };
}

const isWord = (number: number) => number % 50 < 40;
const said = Array.from({ length: COUNT }, (_, number) => number).filter(isWord);

const steady: Delay = () => 0;
/** Each fifth frame is late, and so are those behind it. */
const stalling: Delay = (number) => (number % 5 === 0 ? (number * 7) % 230 : 0);
const hole: Delay = (number) => (number > 100 && number < 130 ? (130 - number) * FRAME_MS : 0);

test.each<[string, Delay, Delay]>([
  ['steadily', steady, steady],
  ['over networks that stall', stalling, (number) => stalling(number + 2)],
  ['while one has no network for two seconds', hole, steady],
])('two speak %s: each word is heard once, and no later at the end', (_, omar, mona) => {
  const { words, seconds } = speak({ Omar: omar, Mona: mona });
  expect(words).toEqual({
    Omar: said.slice(0, words.Omar?.length),
    Mona: said.slice(0, words.Mona?.length),
  });
  expect(Math.min(words.Omar!.length, words.Mona!.length)).toBeGreaterThan(said.length - 10);
  expect(seconds).toBeLessThan(SECONDS + 1);
});

test('nobody waits for whoever speaks no more', () => {
  const mixer = new VoiceMixer<string>((speaker) => speaker !== 'Omar');
  const frame = Buffer.alloc(4);
  expect(mixer.add('Omar', frame, 0)).toHaveLength(1);
  expect(mixer.add('Mona', frame, FRAME_MS)).toHaveLength(1);
});
