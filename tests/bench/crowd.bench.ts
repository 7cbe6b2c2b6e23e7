import { setTimeout as sleep } from 'node:timers/promises';
import { startCrowd } from '../../service/example/crowd';
import type { Room } from '../../service/rooms/room';
import { atMost } from './limits';
import { LineDelays } from './line_delays';
import { addWriter } from './people';
import { type Phone, ROOM, withApp, withPhoneInRoom } from './phone_in_room';
import { openPlainChat } from './plain_chat';
import { compareToPlainPage, measurePlainPage } from './plain_page';
import { slowDown, slowDownTo } from './slow_down';

const LIVELY_ROUNDS = 5;
const RUSH_ROUNDS = 3;
const LETTER_ROUNDS = 3;
const BUSY_ROUNDS = 5;
const LETTERS = 200;
/** The browser only reports key presses that took at least this long. */
const FRAME_MS = 16;
/** The time that a very slow phone takes for the plain page. It has no CPU time to spare while the user types. */
const BUSY_PHONE_MS = 35;

/** Measures a slow phone in a room where many people write at the same time. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    console.log(await withPhoneInRoom(browser, appDirectory, measureCrowd));
    console.log(await withPhoneInRoom(browser, appDirectory, measureLineDelays));
  });
}

/** Measures how soon typed letters and new lines are visible, while many people write, join and leave. */
async function measureCrowd({ page, service, room }: Phone): Promise<string> {
  const people = startCrowd(service, {
    roomNo: ROOM,
    members: 1000,
    chatPerSecond: 50,
    joinLeavePerSecond: 20,
    reword: LineDelays.stamp,
  });
  await sleep(3000);
  const lines = await LineDelays.watch(page, createWriter(room));
  await slowDown(page);
  await page.getByRole('textbox').tap();
  const durations = await page.evaluateHandle(watchLetters, FRAME_MS);
  const typeLetters = async () => {
    for (let i = 0; i < LETTERS; i++) {
      // The typical length of a message.
      if (i % 50 === 0) await page.getByRole('textbox').fill('');
      if (i % 5 === 0) lines.write();
      await page.keyboard.press('a');
      await sleep(60);
    }
    await sleep(1500);
  };
  // Only the best rounds count, since other load on the machine can only slow pages down.
  let [letter, plain] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  for (let round = 0; round < LETTER_ROUNDS; round++) {
    await typeLetters();
    const slowest = await durations.evaluate((all) => all.splice(0).sort((a, b) => b - a));
    letter = Math.min(letter, slowest[LETTERS / 20 - 1] ?? FRAME_MS);
    plain = Math.min(plain, await measurePlainPage(page));
  }
  await lines.takeDelays();
  const shares: number[] = [];
  for (let round = 0; round < BUSY_ROUNDS; round++) {
    await slowDownTo(page, BUSY_PHONE_MS);
    await typeLetters();
    const delays = await lines.takeDelays();
    shares.push(Math.ceil((100 * delays.filter((delay) => delay > 1000).length) / delays.length));
  }
  people.stop();
  return (
    `a typed letter in a crowd of 1000 with 50 messages a second: ${compareToPlainPage(letter, plain, 15)} ` +
    `at the 95th percentile; on a phone at full CPU load, ${Math.min(...shares)} % of the lines are seen ` +
    `after more than a second (${atMost(0, Math.min(...shares))}) in the best round of ${shares.join(', ')}`
  );
}

/** Runs in the page: records the time from each key press until its letter is visible. */
function watchLetters(durationThreshold: number): number[] {
  const durations: number[] = [];
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntriesByName('keydown')) durations.push(duration);
  }).observe({ type: 'event', durationThreshold } as PerformanceObserverInit);
  return durations;
}

/** Measures the time from when the service sends a line until it is visible, at 10 and at 50 lines a second. */
async function measureLineDelays({ page, room }: Phone): Promise<string> {
  const plain = await openPlainChat(page.context().browser()!);
  await slowDown(plain.page);
  await slowDown(page);
  const plainLines = await LineDelays.watch(plain.page, plain.say);
  const lines = await LineDelays.watch(page, createWriter(room));
  await write(lines, 20, 100);
  const rounds: { readonly app: Delays; readonly plain: Delays }[] = [];
  for (let round = 0; round < LIVELY_ROUNDS; round++) {
    rounds.push({ app: await write(lines, 100, 100), plain: await write(plainLines, 50, 100) });
  }
  const rushes: Delays[] = [];
  for (let round = 0; round < RUSH_ROUNDS; round++) rushes.push(await write(lines, 250, 20));
  await plain.close();
  // Only the best round counts, since other load on the machine can only delay lines.
  const best = (target: 'app' | 'plain', share: number) =>
    Math.min(...rounds.map(({ [target]: delays }) => delays[Math.floor(delays.length * share)]!));
  const compareAt = (share: number) => {
    const [app, plainDelay] = [best('app', share), best('plain', share)];
    const ratio = app / plainDelay;
    return `${app} ms, ${ratio.toFixed(1)} x a plain chat (${atMost(5, ratio)})`;
  };
  const slowest = Math.min(...rushes.map((delays) => delays.at(-1)!));
  return (
    `10 lines a second are seen after ${compareAt(0.5)}, the slowest twentieth after ` +
    `${compareAt(0.95)}; 50 a second within ${slowest} ms (${atMost(1000, slowest)})`
  );
}

type Delays = readonly number[];

async function write(lines: LineDelays, count: number, pause: number): Promise<Delays> {
  for (let i = 0; i < count; i++) {
    lines.write();
    await sleep(pause);
  }
  await sleep(1500);
  return lines.takeDelays();
}

function createWriter(room: Room): (text: string) => void {
  const writer = addWriter(room);
  return (text) => room.chat.say(writer, { text });
}
