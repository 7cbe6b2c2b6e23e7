import type { Browser, Page } from '@playwright/test';

/** As slow as a cheap phone beside this machine. */
const CHEAP_PHONE = 4;
const STEPS = 6;
const ROUNDS = 25;

/** What the browser calls each slowness, once it is found. */
const rates = new Map<number, Promise<number>>();

/**
 * Makes everything take the page so many times as long as this machine. The browser is asked for less:
 * what it calls four times is eight on some machines.
 */
export async function slowDown(page: Page, times: number = CHEAP_PHONE): Promise<void> {
  const rate = rates.get(times) ?? findRate(page.context().browser()!, times);
  rates.set(times, rate);
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: await rate });
}

async function findRate(browser: Browser, times: number): Promise<number> {
  const trial = await browser.newPage();
  const devtools = await trial.context().newCDPSession(trial);
  const usual = async (rate: number) => {
    await devtools.send('Emulation.setCPUThrottlingRate', { rate });
    return trial.evaluate(drawingTime, ROUNDS);
  };
  const plain = await usual(1);
  let [low, high] = [1, times];
  for (let step = 0; step < STEPS; step++) {
    const rate = (low + high) / 2;
    if ((await usual(rate)) < times * plain) low = rate;
    else high = rate;
  }
  await trial.close();
  return (low + high) / 2;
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
