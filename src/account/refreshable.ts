import { makeObservable, observableRef } from 'mobx';
import type { Timer } from '../platform/clock';
import { platform } from '../platform/platform';
import { LONG_SERVER_LAG_MS, SERVER_LAG_MS } from '../remote/optimistic_value';
import { wallet } from '../session/wallet';

/** What a server knows and the app reads anew, once at a time. */
export abstract class Refreshable<Result> {
  protected reading: Promise<Result> | null = null;
  private scheduledRefreshes: readonly Timer[] = [];

  constructor() {
    makeObservable<this, 'reading'>(this, { reading: observableRef });
  }

  protected abstract read(): Promise<Result>;

  get isRefreshing(): boolean {
    return this.reading !== null;
  }

  /** Who asks while an answer is on its way waits for that one. */
  refresh(): Promise<Result> {
    if (!this.reading) {
      const reading = this.read().finally(() => {
        if (this.reading === reading) this.reading = null;
      });
      this.reading = reading;
    }
    return this.reading;
  }

  /**
   * As `refresh`, with an answer that is newer than this call. Servers may still tell the old for a short
   * time, so they are asked again.
   */
  async refreshAfterChange(): Promise<Result> {
    for (const timer of this.scheduledRefreshes) timer.cancel();
    this.scheduledRefreshes = [
      platform.clock.after(SERVER_LAG_MS / 2, () => void this.refresh()),
      platform.clock.after(SERVER_LAG_MS, () => void this.refreshOnceMore()),
    ];
    await this.reading;
    return this.refresh();
  }

  private async refreshOnceMore(): Promise<void> {
    const { balance } = wallet;
    await this.refresh();
    // Servers that are further behind have just told the old balance again.
    if (wallet.balance === balance) return;
    this.scheduledRefreshes = [platform.clock.after(LONG_SERVER_LAG_MS, () => void this.refresh())];
  }
}
