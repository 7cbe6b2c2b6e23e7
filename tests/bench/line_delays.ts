import type { Page } from '@playwright/test';

/** Writes chat lines that contain the current time, and measures how soon the page shows them. */
export class LineDelays {
  private sent: number[] = [];

  private constructor(
    private readonly page: Page,
    private readonly send: (text: string) => void,
  ) {}

  static async watch(page: Page, send: (text: string) => void): Promise<LineDelays> {
    await page.evaluate(() => {
      const shown: [sent: number, at: number][] = [];
      Object.assign(window, { shown });
      let newest = 0;
      new MutationObserver(() => {
        const lines = [...document.querySelectorAll('[role=log] li')];
        const last = lines.findLast((line) => line.textContent?.includes(' sent '));
        const sent = Number(/ sent (\d+)/.exec(last?.textContent ?? '')?.[1] ?? 0);
        if (sent <= newest) return;
        newest = sent;
        // The line is visible once the frame after the next one starts. Messages and timers would run too
        // late, since the browser delays them while the user types.
        requestAnimationFrame(() => requestAnimationFrame(() => shown.push([sent, Date.now()])));
      }).observe(document.body, { childList: true, subtree: true });
    });
    return new LineDelays(page, send);
  }

  /**
   * Adds the current time to a line. Also needed for other lines that
   * can scroll the measured ones out of view.
   */
  static stamp(this: void, text: string): string {
    return `${text} sent ${Date.now()}`;
  }

  write(): void {
    this.sent.push(Date.now());
    const text = `مساء الخير على الجميع :${(this.sent.length % 192) + 1}.`;
    this.send(LineDelays.stamp(text));
  }

  /**
   * The milliseconds until each line, or a newer one below it, was visible, in ascending order. `Infinity` for
   * lines that were never shown.
   */
  async takeDelays(): Promise<readonly number[]> {
    const shown = await this.page.evaluate(() =>
      (window as unknown as { shown: [number, number][] }).shown.splice(0),
    );
    const delays = this.sent.map(
      (sent) => (shown.find(([newest]) => newest >= sent)?.[1] ?? Number.POSITIVE_INFINITY) - sent,
    );
    this.sent = [];
    return delays.sort((a, b) => a - b);
  }
}
