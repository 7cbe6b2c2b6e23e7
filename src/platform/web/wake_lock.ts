/**
 * Keeps the screen on when requested. Browsers release the lock whenever the page is hidden, so it must
 * be requested again.
 */
export class ScreenWakeLock {
  private isWanted = false;
  private lock: WakeLockSentinel | null = null;
  /** Runs the updates sequentially, so that no lock is left behind by mistake. */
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
