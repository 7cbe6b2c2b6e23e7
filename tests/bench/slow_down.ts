import type { Page } from '@playwright/test';

/** As slow as a cheap phone beside this machine. */
const CHEAP_PHONE = 4;
/** More than the browser is ever asked for. */
const HIGHEST_RATE = 32;
const STEPS = 7;
const ROUNDS = 25;

/** What the browser calls a cheap phone's slowness, once it is found. */
let cheapPhone: Promise<number> | null = null;

/**
 * Makes everything take the page four times as long as this machine. The browser is asked for less:
 * what it calls four times is eight on some machines.
 */
export async function slowDown(page: Page): Promise<void> {
  cheapPhone ??= findRate(page, (usual) => CHEAP_PHONE * usual);
  await setRate(page, await cheapPhone);
}

/**
 * Makes the page as slow as a phone that needs so many milliseconds to draw a hundred short lines,
 * however quick this machine is just now.
 */
export async function slowDownTo(page: Page, milliseconds: number): Promise<void> {
  await setRate(page, await findRate(page, () => milliseconds));
}

async function setRate(page: Page, rate: number): Promise<void> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate });
}

async function findRate(page: Page, wanted: (usual: number) => number): Promise<number> {
  const trial = await page.context().browser()!.newPage();
  const devtools = await trial.context().newCDPSession(trial);
  const timeAt = async (rate: number) => {
    await devtools.send('Emulation.setCPUThrottlingRate', { rate });
    return trial.evaluate(drawingTime, ROUNDS);
  };
  const limit = wanted(await timeAt(1));
  let [low, high] = [1, HIGHEST_RATE];
  for (let step = 0; step < STEPS; step++) {
    // Rates are felt by their ratios.
    const rate = Math.sqrt(low * high);
    if ((await timeAt(rate)) < limit) low = rate;
    else high = rate;
  }
  await trial.close();
  return Math.sqrt(low * high);
}

/** Runs in the page: how long it usually takes to draw something, in milliseconds. */
async function drawingTime(rounds: number): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const begun = performance.now();
    document.body.innerHTML = '<p>جلسة <b>مفتوحة</b> للجميع</p>'.repeat(100);
    document.body.getBoundingClientRect();
    times.push(performance.now() - begun);
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  return times.sort((a, b) => a - b)[rounds >> 1]!;
}
