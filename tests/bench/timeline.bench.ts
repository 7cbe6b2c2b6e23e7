/*
 * Fills a chat with 100 or 10,000 lines and measures what opening it, adding a line and scrolling
 * cost, along with the heap and the number of nodes. `measureTimeline` does this for one phone;
 * `run` repeats it three times per length and reports ratios of the best results. CPU work is the
 * difference between two readings of the browser's counters, while opening is timed inside the
 * page. The phone is slowed down only after the lines have arrived, so that the setup stays short.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { CDPSession, Page } from '@playwright/test';
import { atMost } from './limits';
import { median } from './median';
import { addWriter } from './people';
import { type Phone, withApp, withPhoneInRoom } from './phone_in_room';
import { compareToPlainPage, measurePlainPage } from './plain_page';
import { slowDown } from './slow_down';

const LINES = [100, 10_000] as const;
const ROUNDS = 15;

/** Compares a long timeline with a short one on a slow phone. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    // Each run gets its own call of `withPhoneInRoom`, and `measureTimeline` writes its lines into
    // the room that comes with that phone.
    const measure = (lines: number) =>
      withPhoneInRoom(browser, appDirectory, (phone) => measureTimeline(phone, lines));
    const short: Awaited<ReturnType<typeof measure>>[] = [];
    const long: typeof short = [];
    // Alternates between both timelines and uses the best result for
    // each, since other load on the machine varies.
    for (let round = 0; round < 3; round++) {
      short.push(await measure(LINES[0]));
      long.push(await measure(LINES[1]));
    }
    // Takes the minimum separately for each metric, so the best opening and the best heap size can
    // come from different runs.
    const best = (runs: typeof short, metric: keyof (typeof short)[0]) =>
      Math.min(...runs.map((run) => run[metric]));
    const times = (['opening', 'adding', 'scrolling'] as const).map((metric) => {
      const [few, many] = [best(short, metric), best(long, metric)];
      // For example, 13 ms with 10,000 lines and 10 ms with 100 lines give 1.3, which is the limit
      // passed to `atMost`.
      const ratio = many / few;
      return `${metric} ${many.toFixed(1)} ms, ${ratio.toFixed(2)} x (${atMost(1.3, ratio)})`;
    });
    const plain = await withPhoneInRoom(browser, appDirectory, ({ page }) =>
      measurePlainPage(page),
    );
    // Subtracting the short timeline removes the memory that both have in common. The rest is
    // spread over the 9,900 additional lines: 4,950,000 bytes more would be 500 bytes a line.
    const bytes = (best(long, 'heap') - best(short, 'heap')) / (LINES[1] - LINES[0]);
    console.log(
      `timeline of ${LINES[1]} lines against ${LINES[0]}: ${times.join('; ')}; ` +
        `it opens in ${compareToPlainPage(best(long, 'opening'), plain, 30)}; ` +
        `${bytes.toFixed(0)} bytes a line; ${best(long, 'nodes')} nodes against ${best(short, 'nodes')}`,
    );
  });
}

async function measureTimeline({ page, devtools, room }: Phone, lines: number) {
  const writer = addWriter(room);
  let written = 0;
  const write = () => {
    written += 1;
    room.chat.say(writer, {
      text: `السطر ${written}: مساء الخير على الجميع :${(written % 192) + 1}.`,
    });
  };
  for (let i = 0; i < lines; i++) {
    write();
    // The loop is otherwise synchronous. The pause after every 500 lines lets the event loop run,
    // so that network traffic can proceed in between.
    if (i % 500 === 0) await sleep(20);
  }
  await page.getByText(`السطر ${written}:`).waitFor();
  await sleep(1000);

  await slowDown(page);
  const openings: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    // Leaves the chat without using the time. The second switch returns to the chat, and its time
    // is the one that counts as opening the timeline.
    await switchPrivateList(page);
    openings.push(await switchPrivateList(page));
    await sleep(100);
  }
  const opening = median(openings);

  // Covers 15 lines with 400 ms after each, so that the work for a line falls within the
  // measurement. The total is divided by 15 at the end.
  const adding = await measureWork(devtools, async () => {
    for (let i = 0; i < ROUNDS; i++) {
      write();
      await sleep(400);
    }
  });
  const scrolling = await measureWork(devtools, () =>
    page.evaluate(async () => {
      const log = document.querySelector('[role=log]') as HTMLElement;
      for (let frame = 0; frame < 120; frame++) {
        // Scrolls up by 80 pixels in each of the first 60 frames and down again in the other 60,
        // so up to 4,800 pixels each way.
        log.scrollTop += frame < 60 ? -80 : 80;
        await new Promise(requestAnimationFrame);
      }
    }),
  );
  // Without this collection, the heap size would include garbage from the earlier steps and blur
  // the bytes per line.
  await devtools.send('HeapProfiler.collectGarbage');
  const { JSHeapUsedSize: heap, Nodes: nodes } = await metrics(devtools);
  return { opening, adding: adding / ROUNDS, scrolling: scrolling / 120, heap, nodes };
}

/**
 * Switches between the chat and the private conversations. Returns the
 * milliseconds until the change is visible.
 */
function switchPrivateList(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const button = document.querySelector<HTMLElement>('header button[aria-label^="Private"]');
    const start = performance.now();
    button?.click();
    // The first callback runs before the browser draws the frame with the change, the second one
    // at the start of the frame after it. The time thus includes the rendering of the changed
    // page.
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    return performance.now() - start;
  });
}

/** The CPU time in milliseconds that the page uses during the action. */
async function measureWork(devtools: CDPSession, action: () => Promise<unknown>): Promise<number> {
  const before = await metrics(devtools);
  await action();
  const after = await metrics(devtools);
  // `TaskDuration` is a running total in seconds. A rise from 2.10 to 2.25 means 150 ms of work;
  // time in which the page is idle doesn't count.
  return (after.TaskDuration - before.TaskDuration) * 1000;
}

async function metrics(devtools: CDPSession) {
  // The browser replies with a list of name and value pairs, which becomes an object here. The
  // cast names just the three metrics that this benchmark reads.
  const { metrics: all } = await devtools.send('Performance.getMetrics');
  return Object.fromEntries(all.map(({ name, value }) => [name, value])) as Record<
    'TaskDuration' | 'JSHeapUsedSize' | 'Nodes',
    number
  >;
}
