/** Keeps the screen on while wanted. Browsers let go of it whenever the page is hidden. */
export class ScreenWakeLock {
  private wanted = false;
  private lock: WakeLockSentinel | null = null;
  /** One step after the other, so that none is left holding a lock. */
  private last: Promise<void> = Promise.resolve();

  constructor() {
    document.addEventListener('visibilitychange', () => {
      this.settle().catch(() => {});
    });
  }

  keepOn(on: boolean): Promise<void> {
    this.wanted = on;
    return this.settle();
  }

  private settle(): Promise<void> {
    const done = this.last.then(async () => {
      if (!this.wanted) {
        await this.lock?.release();
        this.lock = null;
      } else if (!document.hidden && this.lock?.released !== false) {
        this.lock = await navigator.wakeLock.request('screen');
      }
    });
    this.last = done.catch(() => {});
    return done;
  }
}
