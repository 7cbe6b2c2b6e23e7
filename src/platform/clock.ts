export interface Timer {
  cancel(): void;
}

/** Time and timers. Timers keep running while the page is hidden. */
export interface Clock {
  /** Milliseconds since the epoch, with a fraction where the device has one. */
  now(): number;
  after(milliseconds: number, run: () => void): Timer;
  every(milliseconds: number, run: () => void): Timer;
}

/**
 * How long it is until that time, 0 once it has come. More than the longest wait can't be left: then
 * the clock of the phone was set back meanwhile, and the wait counts as over.
 */
export function timeLeft(clock: Clock, until: number, longest: number): number {
  const left = until - clock.now();
  return left > longest ? 0 : Math.max(left, 0);
}

/** How long ago that time was: the distance, since the clock of a phone can be set back. */
export function timeSince(clock: Pick<Clock, 'now'>, time: number): number {
  return Math.abs(clock.now() - time);
}

export function sleep(clock: Clock, milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    clock.after(milliseconds, resolve);
  });
}
