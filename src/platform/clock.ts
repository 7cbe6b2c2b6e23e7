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

export function sleep(clock: Clock, milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    clock.after(milliseconds, resolve);
  });
}
