import type { CDPSession, Locator } from '@playwright/test';
import { scrollableListOf } from '../browser/app';
import { median } from './median';

const ROUNDS = 5;
const FRAMES = 200;
/** The preset "Slow 4G" of the browser's developer tools. */
const SLOW_4G = {
  offline: false,
  latency: 562.5,
  downloadThroughput: 180_000,
  uploadThroughput: 84_375,
};

export async function withSlowNetwork<Result>(
  devtools: CDPSession,
  measure: () => Promise<Result>,
): Promise<Result> {
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', SLOW_4G);
  const result = await measure();
  await devtools.send('Network.emulateNetworkConditions', {
    ...SLOW_4G,
    latency: 0,
    downloadThroughput: -1,
    uploadThroughput: -1,
  });
  return result;
}

/** Scrolls the list that contains the item, and returns the CPU time for each frame in milliseconds. */
export async function measureScrollWork(devtools: CDPSession, item: Locator): Promise<number> {
  const list = await scrollableListOf(item);
  // Measures thread time, which excludes the time in which other programs used the CPU.
  await devtools.send('Performance.disable');
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const rounds: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const before = await taskSeconds(devtools);
    await list.evaluate(async (scroller, frames) => {
      scroller.scrollTop = 0;
      for (let count = 0; count < frames; count++) {
        // The scrolling speed after a fast swipe.
        scroller.scrollTop += 60;
        await new Promise(requestAnimationFrame);
      }
    }, FRAMES);
    rounds.push(((await taskSeconds(devtools)) - before) / FRAMES);
  }
  return median(rounds) * 1000;
}

export async function taskSeconds(devtools: CDPSession): Promise<number> {
  const { metrics } = await devtools.send('Performance.getMetrics');
  return metrics.find(({ name }) => name === 'TaskDuration')!.value;
}
