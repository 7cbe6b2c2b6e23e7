import { setTimeout as sleep } from 'node:timers/promises';
import type { CDPSession, Page } from '@playwright/test';
import { crowd } from '../../service/example/crowd';
import { writerIn } from './people';
import { inRoom, type Phone, ROOM, withApp } from './phone_in_room';
import { besidePlain, plainPage } from './plain_page';
import { SeenLines } from './seen_lines';
import { slowDown } from './slow_down';

const LINES = [100, 10_000] as const;
const ROUNDS = 15;
const LIVELY_ROUNDS = 5;
const BUSY_ROUNDS = 3;

/** What a room costs on a slow phone: in a long timeline, and in a crowd. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    const measure = (lines: number) =>
      inRoom(browser, appDirectory, (phone) => measureTimeline(phone, lines));
    const short: Awaited<ReturnType<typeof measure>>[] = [];
    const long: typeof short = [];
    // In turns, and the best of each, since other work on the machine comes and goes.
    for (let round = 0; round < 3; round++) {
      short.push(await measure(LINES[0]));
      long.push(await measure(LINES[1]));
    }
    const best = (runs: typeof short, what: keyof (typeof short)[0]) =>
      Math.min(...runs.map((run) => run[what]));
    const times = (['opening', 'adding', 'scrolling'] as const).map((what) => {
      const [few, many] = [best(short, what), best(long, what)];
      return `${what} ${many.toFixed(1)} ms, ${(many / few).toFixed(2)} x`;
    });
    const plain = await inRoom(browser, appDirectory, ({ page }) => plainPage(page));
    const bytes = (best(long, 'heap') - best(short, 'heap')) / (LINES[1] - LINES[0]);
    console.log(
      `timeline of ${LINES[1]} lines against ${LINES[0]} (at most 1.3 x): ${times.join('; ')}; ` +
        `it opens in ${besidePlain(best(long, 'opening'), plain)} (at most 30); ` +
        `${bytes.toFixed(0)} bytes a line; ${best(long, 'nodes')} nodes against ${best(short, 'nodes')}`,
    );
    console.log(await inRoom(browser, appDirectory, measureCrowd));
    console.log(await inRoom(browser, appDirectory, measureLively));
  });
}

async function measureTimeline({ page, devtools, room }: Phone, lines: number) {
  const writer = writerIn(room);
  let written = 0;
  const write = () => {
    written += 1;
    room.chat.say(writer, {
      text: `السطر ${written}: مساء الخير على الجميع :${(written % 192) + 1}.`,
    });
  };
  for (let i = 0; i < lines; i++) {
    write();
    if (i % 500 === 0) await sleep(20);
  }
  await page.getByText(`السطر ${written}:`).waitFor();
  await sleep(1000);

  await slowDown(page);
  const openings: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await switchPrivateList(page);
    openings.push(await switchPrivateList(page));
    await sleep(100);
  }
  const opening = openings.sort((a, b) => a - b)[ROUNDS >> 1] as number;

  const adding = await workOf(devtools, async () => {
    for (let i = 0; i < ROUNDS; i++) {
      write();
      await sleep(400);
    }
  });
  const scrolling = await workOf(devtools, () =>
    page.evaluate(async () => {
      const log = document.querySelector('[role=log]') as HTMLElement;
      for (let frame = 0; frame < 120; frame++) {
        log.scrollTop += frame < 60 ? -80 : 80;
        await new Promise(requestAnimationFrame);
      }
    }),
  );
  await devtools.send('HeapProfiler.collectGarbage');
  const { JSHeapUsedSize: heap, Nodes: nodes } = await metrics(devtools);
  return { opening, adding: adding / ROUNDS, scrolling: scrolling / 120, heap, nodes };
}

/** Goes from the chat to the private conversations, or back; the milliseconds until it shows. */
function switchPrivateList(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const button = document.querySelector<HTMLElement>('header button[aria-label^="Private"]');
    const start = performance.now();
    button?.click();
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    return performance.now() - start;
  });
}

/** How long a letter takes to the screen while everybody talks, comes and goes, and the lines. */
async function measureCrowd({ page, service, room }: Phone): Promise<string> {
  const people = crowd(service, {
    roomNo: ROOM,
    members: 1000,
    chatPerSecond: 50,
    joinLeavePerSecond: 20,
    reword: SeenLines.stamp,
  });
  await sleep(3000);
  const lines = await SeenLines.watch(page, room, writerIn(room));
  await slowDown(page);
  await page.getByRole('textbox').tap();
  await page.evaluate(() => {
    const durations: number[] = [];
    Object.assign(window, { durations });
    new PerformanceObserver((list) => {
      for (const entry of list.getEntries()) {
        if (entry.name === 'keydown') durations.push(entry.duration);
      }
    }).observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit);
  });
  const type = async (letters: number) => {
    for (let i = 0; i < letters; i++) {
      // As long as messages are.
      if (i % 50 === 0) await page.getByRole('textbox').fill('');
      if (i % 5 === 0) lines.write();
      await page.keyboard.press('a');
      await sleep(60);
    }
    await sleep(1500);
  };
  const letters = 400;
  await type(letters);
  const slow = await page.evaluate(() => (window as unknown as { durations: number[] }).durations);
  await lines.takeDelays();
  // Now typing alone takes all the time that the phone has.
  await slowDown(page, 8);
  let soon = 0;
  for (let round = 0; round < BUSY_ROUNDS; round++) {
    await type(letters / 2);
    const delays = await lines.takeDelays();
    const inTime = delays.filter((delay) => delay <= 1000).length / delays.length;
    soon = Math.max(soon, inTime);
  }
  people.stop();
  const plain = await plainPage(page);
  // The browser tells only of those that took a frame or more.
  const durations = [...Array(Math.max(0, letters - slow.length)).fill(16), ...slow];
  const p95 = durations.sort((a, b) => a - b)[Math.floor(durations.length * 0.95)]!;
  return (
    `a letter in a crowd of 1000 with 50 messages a second: ${besidePlain(p95, plain)} at the 95th percentile ` +
    `(at most 30); on a phone with no time left, ${(100 * soon).toFixed(0)} % of the lines are seen ` +
    'within a second (100 %)'
  );
}

/** How long lines take from the service to the eye, at the pace of a lively room and in a rush. */
async function measureLively({ page, room }: Phone): Promise<string> {
  const lines = await SeenLines.watch(page, room, writerIn(room));
  await slowDown(page);
  const write = async (count: number, pause: number) => {
    for (let i = 0; i < count; i++) {
      lines.write();
      await sleep(pause);
    }
    await sleep(1500);
    return lines.takeDelays();
  };
  await write(20, 100);
  const rounds: (readonly number[])[] = [];
  for (let round = 0; round < LIVELY_ROUNDS; round++) rounds.push(await write(100, 100));
  const rush = await write(250, 20);
  const plain = await plainPage(page);
  // The best of all rounds: what else the machine does can only add to a time.
  const best = (share: number) =>
    Math.min(...rounds.map((delays) => delays[Math.floor(delays.length * share)]!));
  return (
    `10 lines a second are seen after ${besidePlain(best(0.5), plain)} (at most 12), the slowest ` +
    `twentieth after ${besidePlain(best(0.95), plain)} (at most 17); 50 a second after at most ${rush.at(-1)} ms (at most 1000)`
  );
}

/** The milliseconds for which the page was busy meanwhile. */
async function workOf(devtools: CDPSession, act: () => Promise<unknown>): Promise<number> {
  const before = await metrics(devtools);
  await act();
  const after = await metrics(devtools);
  return (after.TaskDuration - before.TaskDuration) * 1000;
}

async function metrics(devtools: CDPSession) {
  const { metrics: all } = await devtools.send('Performance.getMetrics');
  return Object.fromEntries(all.map(({ name, value }) => [name, value])) as Record<
    'TaskDuration' | 'JSHeapUsedSize' | 'Nodes',
    number
  >;
}
