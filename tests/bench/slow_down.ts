import type { Page } from '@playwright/test';
import { median } from './median';
import { measurePlainPage } from './plain_page';

/** How many times slower a cheap phone is than this machine. */
const CHEAP_PHONE_FACTOR = 4;
const TURNS = 10;
const DRAWINGS = 25;
const PLAIN_PAGES = 3;

/** How many times more than requested the browser's throttling slows pages down; measured on first use. */
let throttlingError: Promise<number> | null = null;

/** Throttles the page's CPU by this factor. */
export async function slowDown(page: Page, times = CHEAP_PHONE_FACTOR): Promise<void> {
  throttlingError ??= measureThrottlingError(page);
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', {
    rate: Math.max(1, times / (await throttlingError)),
  });
}

/**
 * Makes the page as slow as a phone that takes this many milliseconds for the plain page, regardless of how
 * fast this machine is at the moment.
 */
export async function slowDownTo(page: Page, milliseconds: number): Promise<void> {
  const plainTimes: number[] = [];
  for (let count = 0; count < PLAIN_PAGES; count++) plainTimes.push(await measurePlainPage(page));
  await slowDown(page, milliseconds / median(plainTimes));
}

/**
 * Uses the best round with throttling and the best one without. A new page is several times slower in its
 * first seconds, and any page is slower while its CPU core has other work.
 */
async function measureThrottlingError(page: Page): Promise<number> {
  const trial = await page.context().browser()!.newPage();
  const devtools = await trial.context().newCDPSession(trial);
  const timeAt = async (rate: number) => {
    await devtools.send('Emulation.setCPUThrottlingRate', { rate });
    return median(await trial.evaluate(drawingTimes, DRAWINGS));
  };
  let [normal, slowed] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  for (let turn = 0; turn < TURNS; turn++) {
    normal = Math.min(normal, await timeAt(1));
    slowed = Math.min(slowed, await timeAt(CHEAP_PHONE_FACTOR));
  }
  await trial.close();
  return slowed / normal / CHEAP_PHONE_FACTOR;
}

/** Runs in the page: measures how long each layout takes, in milliseconds. */
async function drawingTimes(drawings: number): Promise<number[]> {
  const times: number[] = [];
  for (let drawing = 0; drawing < drawings; drawing++) {
    const start = performance.now();
    document.body.innerHTML = '<p>جلسة <b>مفتوحة</b> للجميع</p>'.repeat(100);
    document.body.getBoundingClientRect();
    times.push(performance.now() - start);
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  return times;
}
