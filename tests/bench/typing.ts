import type { Page } from '@playwright/test';

/** The best round counts: other load on the machine can only slow it down. */
const ROUNDS = 3;

/**
 * Types the queries into the search. Returns the 80th percentile of the milliseconds that a letter takes: for
 * its event, and for the frame after it.
 */
export async function measureTypingDelay(page: Page, queries: readonly string[]): Promise<number> {
  const field = page.getByRole('searchbox');
  // Each round starts by clearing the field, also the first one, since the rounds are compared letter by letter.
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
