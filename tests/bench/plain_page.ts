import type { Page } from '@playwright/test';
import { atMost } from './limits';
import { median } from './median';
import { taskSeconds } from './slow_phone';

const ROUNDS = 15;
const DRAWINGS = 10;

/**
 * Measures a baseline: the CPU time in milliseconds for drawing a plain page with as much content as
 * the app's. Limits are multiples of this time, so that they also hold on slow machines. Excludes the
 * time in which other programs used the CPU.
 */
export async function measurePlainPage(app: Page): Promise<number> {
  const page = await app.context().browser()!.newPage();
  await page.setContent(`
    <style>
      article {
        display: grid; grid-template-columns: 60px 1fr auto; gap: 8px; margin: 8px; padding: 9px;
        border: 1px solid #ccd; border-radius: 16px; box-shadow: 0 2px 8px #0002;
      }
      i { height: 60px; border-radius: 12px; background: linear-gradient(#48c, #8c4) }
    </style><main></main>`);
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const rounds: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const before = await taskSeconds(devtools);
    await page.evaluate(draw, DRAWINGS);
    rounds.push(((await taskSeconds(devtools)) - before) / DRAWINGS);
  }
  await page.close();
  return median(rounds) * 1000;
}

/** Runs in the page. */
async function draw(drawings: number): Promise<void> {
  const main = document.querySelector('main')!;
  for (let drawing = 0; drawing < drawings; drawing++) {
    const card = `<article><i></i><div><b>مجلس الأصدقاء ${drawing}</b><p>جلسة مفتوحة للجميع</p>
      <small>#${drawing}</small></div><button>★</button></article>`;
    main.innerHTML = card.repeat(12);
    await new Promise(requestAnimationFrame);
  }
  await scheduler.postTask(() => {});
}

/** Formats a time, and its ratio to the time for the plain page, which has a limit. */
export function compareToPlainPage(milliseconds: number, plain: number, limit: number): string {
  const ratio = milliseconds / plain;
  return `${milliseconds.toFixed(1)} ms, ${ratio.toFixed(1)} x a plain page (${atMost(limit, ratio)})`;
}
