import type { Page } from '@playwright/test';

/** The best of all rounds counts: what else the machine does can only add to a time. */
const ROUNDS = 3;

/**
 * How many milliseconds a letter typed into the search costs the page, its event and the frame that
 * shows the answer: the 80th percentile.
 */
export async function answerTime(page: Page, queries: readonly string[]): Promise<number> {
  const field = page.getByRole('searchbox');
  // Every round begins by emptying the field, the first one too: they are compared letter by letter.
  await field.fill('-');
  const costs = await page.evaluateHandle(() => {
    const costs: number[] = [];
    window.addEventListener(
      'input',
      () => {
        const typed = performance.now();
        scheduler.postTask(
          () => {
            const handled = performance.now() - typed;
            requestAnimationFrame(() => {
              const drawing = performance.now();
              scheduler.postTask(() => costs.push(handled + performance.now() - drawing), {
                priority: 'user-blocking',
              });
            });
          },
          { priority: 'user-blocking' },
        );
      },
      { capture: true },
    );
    return costs;
  });
  for (let round = 0; round < ROUNDS; round++) {
    for (const query of queries) {
      await field.fill('');
      await field.pressSequentially(query, { delay: 100 });
      await page.waitForTimeout(100);
    }
  }
  const all = await costs.jsonValue();
  const letters = all.length / ROUNDS;
  const best = all
    .slice(0, letters)
    .map((_, letter) => Math.min(...all.filter((_, i) => i % letters === letter)))
    .sort((a, b) => a - b);
  return best[Math.floor(best.length * 0.8)]!;
}
