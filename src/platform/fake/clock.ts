import type { Clock, Timer } from '../clock';
import { settle } from './settle';

interface PendingTimer {
  due: number;
  readonly period: number | null;
  readonly run: () => void;
}

/** A clock that moves only when the test advances it. */
export class FakeClock implements Clock {
  private time = Date.UTC(2026, 0, 1);
  private readonly timers = new Set<PendingTimer>();

  now(): number {
    return this.time;
  }

  after(milliseconds: number, run: () => void): Timer {
    return this.start({ due: this.time + Math.max(0, milliseconds), period: null, run });
  }

  every(milliseconds: number, run: () => void): Timer {
    const period = Math.max(1, milliseconds);
    return this.start({ due: this.time + period, period, run });
  }

  /** The number of active timers: 0 shows that none was left running. */
  get pending(): number {
    return this.timers.size;
  }

  /** Advances the time without running any timers, as if the thread were blocked. */
  spend(milliseconds: number): void {
    this.time += milliseconds;
  }

  /**
   * Advances the time and runs the timers that are due, in order. Promises settle after each timer.
   * `advance(0)` only lets promises settle.
   */
  async advance(milliseconds: number): Promise<void> {
    const end = this.time + milliseconds;
    await settle();
    for (let next = this.next(end); next; next = this.next(end)) {
      this.time = Math.max(this.time, next.due);
      if (next.period === null) {
        this.timers.delete(next);
      } else {
        next.due += next.period;
      }
      next.run();
      await settle();
    }
    this.time = Math.max(this.time, end);
  }

  private start(timer: PendingTimer): Timer {
    this.timers.add(timer);
    return { cancel: () => this.timers.delete(timer) };
  }

  private next(end: number): PendingTimer | null {
    let first: PendingTimer | null = null;
    for (const timer of this.timers) {
      if (timer.due <= end && (!first || timer.due < first.due)) {
        first = timer;
      }
    }
    return first;
  }
}
