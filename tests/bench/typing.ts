import type { Page } from '@playwright/test';

/** Only the best round counts, since other load on the machine can only slow rounds down. */
const ROUNDS = 3;

/**
 * Types the queries into the search field. Returns the 80th percentile of the time per letter in
 * milliseconds, which includes handling the event and rendering the next frame.
 */
export async function measureTypingDelay(page: Page, queries: readonly string[]): Promise<number> {
  const field = page.getByRole('searchbox');
  // Fills the field, so that the first round also starts by clearing
  // it: rounds are compared letter by letter.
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
