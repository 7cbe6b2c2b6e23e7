/** Keeps the screen on while wanted. Browsers let go of it whenever the page is hidden. */
export class ScreenWakeLock {
  private isWanted = false;
  private lock: WakeLockSentinel | null = null;
  /** One step after the other, so that none is left holding a lock. */
  private queue: Promise<void> = Promise.resolve();

  constructor() {
    document.addEventListener('visibilitychange', () => {
      this.update().catch(() => {});
    });
  }

  keepOn(on: boolean): Promise<void> {
    this.isWanted = on;
    return this.update();
  }

  private update(): Promise<void> {
    const result = this.queue.then(async () => {
      if (!this.isWanted) {
        await this.lock?.release();
        this.lock = null;
      } else if (!document.hidden && this.lock?.released !== false) {
        this.lock = await navigator.wakeLock.request('screen');
      }
    });
    this.queue = result.catch(() => {});
    return result;
  }
}
