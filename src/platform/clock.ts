export interface Timer {
  cancel(): void;
}

/** Time and timers. Timers keep running while the page is hidden. */
export interface Clock {
  /** Milliseconds since the epoch, with a fraction if the device provides one. */
  now(): number;
  after(milliseconds: number, run: () => void): Timer;
  every(milliseconds: number, run: () => void): Timer;
}

/**
 * Milliseconds until that time, or 0 once it has passed. If more than `maxWait` is left, the phone's
 * clock was set back in the meantime, so the wait counts as over.
 */
export function timeLeft(clock: Clock, until: number, maxWait: number): number {
  const left = until - clock.now();
  return left > maxWait ? 0 : Math.max(left, 0);
}

/** Milliseconds since that time. Never negative, even if the phone's clock was set back. */
export function timeSince(clock: Pick<Clock, 'now'>, time: number): number {
  return Math.abs(clock.now() - time);
}

export function sleep(clock: Clock, milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    clock.after(milliseconds, resolve);
  });
}
