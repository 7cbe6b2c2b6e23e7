import type { Clock, Timer } from '../clock';
import { startWorker } from '../page_workers';
import type { TimerCommand } from './timer_worker';
import TimerWorker from './timer_worker?worker&inline';

/** The maximum delay. Browsers fire timers with a longer delay immediately. */
const MAX_DELAY_MS = 2 ** 31 - 1;
/**
 * The maximum difference between the page's clock and the device's. It can grow when the device was
 * asleep or its clock was changed.
 */
const MAX_DRIFT_MS = 50;

interface PendingTimer {
  /** When the timer fires, on the time scale of `performance.now()`. */
  readonly due: number;
  readonly fire: () => void;
  isInWorker: boolean;
}

/**
 * Browsers throttle the timers of a hidden page, but not those of a worker. So timers run in both while
 * the page is hidden, and whichever fires first counts. This way no timer depends on the worker, which
 * may not have loaded. A visible page doesn't use the worker, which saves messages.
 */
export class WebClock implements Clock {
  private worker: Worker | null = null;
  private readonly pendingTimers = new Map<number, PendingTimer>();
  private lastId = 0;
  private origin = performance.timeOrigin;

  constructor() {
    document.addEventListener('visibilitychange', () => {
      for (const [id, timer] of this.pendingTimers) this.shareIfHidden(id, timer);
    });
  }

  now(): number {
    const pageTime = performance.now();
    const deviceTime = Date.now();
    if (Math.abs(this.origin + pageTime - deviceTime) > MAX_DRIFT_MS)
      this.origin = deviceTime - pageTime;
    return this.origin + pageTime;
  }

  after(milliseconds: number, run: () => void): Timer {
    const id = ++this.lastId;
    const delay = Math.min(milliseconds, MAX_DELAY_MS);
    const cancel = () => {
      if (!this.pendingTimers.delete(id)) return;
      clearTimeout(pageTimer);
      if (timer.isInWorker) this.sendCommand({ id });
    };
    const fire = () => {
      cancel();
      run();
    };
    const timer: PendingTimer = { due: performance.now() + delay, fire, isInWorker: false };
    const pageTimer = setTimeout(fire, delay);
    this.pendingTimers.set(id, timer);
    this.shareIfHidden(id, timer);
    return { cancel };
  }

  every(milliseconds: number, run: () => void): Timer {
    const period = Math.max(1, milliseconds);
    let due = performance.now();
    let timer: Timer;
    const startNext = () => {
      // Skip the ticks that were missed while the device was busy or asleep.
      due = Math.max(due + period, performance.now());
      timer = this.after(due - performance.now(), () => {
        startNext();
        run();
      });
    };
    startNext();
    return { cancel: () => timer.cancel() };
  }

  private shareIfHidden(id: number, timer: PendingTimer): void {
    if (!document.hidden || timer.isInWorker) return;
    timer.isInWorker = true;
    this.sendCommand({ id, delay: Math.ceil(timer.due - performance.now()) });
  }

  private sendCommand(command: TimerCommand): void {
    this.worker ??= this.startWorker();
    this.worker.postMessage(command);
  }

  private startWorker(): Worker {
    const worker = startWorker(TimerWorker);
    worker.onmessage = ({ data: id }: MessageEvent<number>) => this.pendingTimers.get(id)?.fire();
    return worker;
  }
}
