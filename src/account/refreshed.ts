import { makeObservable, observableRef } from 'mobx';

/** What a server knows and the app reads anew, once at a time. */
export abstract class Refreshed<Answer> {
  protected reading: Promise<Answer> | null = null;

  constructor() {
    makeObservable<this, 'reading'>(this, { reading: observableRef });
  }

  protected abstract read(): Promise<Answer>;

  get isRefreshing(): boolean {
    return this.reading !== null;
  }

  /** Who asks while an answer is on its way waits for that one. */
  refresh(): Promise<Answer> {
    if (!this.reading) {
      const reading = this.read().finally(() => {
        if (this.reading === reading) this.reading = null;
      });
      this.reading = reading;
    }
    return this.reading;
  }

  /** As `refresh`, with an answer that is newer than this call. */
  async refreshAfterChange(): Promise<Answer> {
    await this.reading;
    return this.refresh();
  }
}
