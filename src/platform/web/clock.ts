import type { Clock, Timer } from '../clock';
import type { TimerOrder } from './timer_worker';
import TimerWorker from './timer_worker?worker&inline';

/** How far the running time may be from the device's clock, which is set and which sleeps. */
const MAX_DRIFT_MS = 50;

/**
 * Browsers slow down the timers of a hidden page, but not those of a worker. Each timer runs in
 * both, and the first to ring counts: so none depends on the worker having loaded.
 */
export class WebClock implements Clock {
  private readonly worker = new TimerWorker();
  private readonly waiting = new Map<number, () => void>();
  private lastId = 0;
  private origin = performance.timeOrigin;

  constructor() {
    this.worker.onmessage = ({ data: id }: MessageEvent<number>) => this.waiting.get(id)?.();
  }

  now(): number {
    const running = performance.now();
    const wall = Date.now();
    if (Math.abs(this.origin + running - wall) > MAX_DRIFT_MS) this.origin = wall - running;
    return this.origin + running;
  }

  after(milliseconds: number, run: () => void): Timer {
    const id = ++this.lastId;
    const pageTimer = setTimeout(() => this.waiting.get(id)?.(), milliseconds);
    const cancel = () => {
      if (!this.waiting.delete(id)) return;
      clearTimeout(pageTimer);
      this.order({ id });
    };
    this.waiting.set(id, () => {
      cancel();
      run();
    });
    this.order({ id, delay: milliseconds });
    return { cancel };
  }

  every(milliseconds: number, run: () => void): Timer {
    const period = Math.max(1, milliseconds);
    let due = performance.now();
    let timer: Timer;
    const startNext = () => {
      // What a busy or sleeping device has missed is not made up for.
      due = Math.max(due + period, performance.now());
      timer = this.after(due - performance.now(), () => {
        startNext();
        run();
      });
    };
    startNext();
    return { cancel: () => timer.cancel() };
  }

  private order(order: TimerOrder): void {
    this.worker.postMessage(order);
  }
}
