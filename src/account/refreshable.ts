import { makeObservable, observableRef } from 'mobx';
import type { Timer } from '../platform/clock';
import { platform } from '../platform/platform';
import { LATE_RELOAD_DELAY_MS, SERVER_LAG_MS } from '../remote/lagging_value';
import { wallet } from '../session/wallet';

/** Data that is fetched from a server, with only one request at a time. */
export abstract class Refreshable<Result> {
  protected currentRead: Promise<Result> | null = null;
  private scheduledRefreshes: readonly Timer[] = [];

  constructor() {
    makeObservable<this, 'currentRead'>(this, { currentRead: observableRef });
  }

  protected abstract read(): Promise<Result>;

  get isRefreshing(): boolean {
    return this.currentRead !== null;
  }

  /** Fetches the data. Concurrent calls share one request. */
  refresh(): Promise<Result> {
    if (!this.currentRead) {
      const currentRead = this.read().finally(() => {
        if (this.currentRead === currentRead) this.currentRead = null;
      });
      this.currentRead = currentRead;
    }
    return this.currentRead;
  }

  /**
   * Like `refresh`, but always sends a new request, so that the reply can include a change that was just
   * made. Servers may still send the old data for a short time after a change, so the data is refreshed
   * again later.
   */
  async refreshAfterChange(): Promise<Result> {
    for (const timer of this.scheduledRefreshes) timer.cancel();
    this.scheduledRefreshes = [
      platform.clock.after(SERVER_LAG_MS / 2, () => void this.refresh()),
      platform.clock.after(SERVER_LAG_MS, () => void this.refreshOnceMore()),
    ];
    await this.currentRead;
    return this.refresh();
  }

  private async refreshOnceMore(): Promise<void> {
    const { balance } = wallet;
    await this.refresh();
    // If the balance has changed again, the previous reply was outdated. The server may still be behind,
    // so refresh once more later.
    if (wallet.balance === balance) return;
    this.scheduledRefreshes = [
      platform.clock.after(LATE_RELOAD_DELAY_MS, () => void this.refresh()),
    ];
  }
}
