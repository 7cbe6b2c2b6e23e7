import type { Timer } from '../platform/clock';
import { platform } from '../platform/platform';

/**
 * The timers and cleanup functions of something with a limited lifetime, such as a connection. Ending the
 * scope cancels the timers and runs the cleanup functions.
 */
export class Scope {
  private readonly cleanups = new Set<() => void>();
  private hasEnded = false;

  get ended(): boolean {
    return this.hasEnded;
  }

  /** Runs once after this time, unless the scope has ended by then. */
  after(milliseconds: number, run: () => void): Timer {
    const owned = this.ownTimer(
      platform.clock.after(milliseconds, () => {
        owned.cancel();
        run();
      }),
    );
    return owned;
  }

  every(milliseconds: number, run: () => void): Timer {
    return this.ownTimer(platform.clock.every(milliseconds, run));
  }

  /**
   * Calls `run` once a condition has lasted for some time. Call the returned function whenever the
   * condition may have changed, with its current state and the time that it has to last. The first call
   * with `true` fixes this time; later ones have no effect until the condition has ended.
   */
  createHoldTimer(run: () => void): (isActive: boolean, milliseconds: number) => void {
    let timer: Timer | null = null;
    return (isActive, milliseconds) => {
      if (!isActive) timer?.cancel();
      timer = isActive ? (timer ?? this.after(milliseconds, run)) : null;
    };
  }

  /** Registers a function that runs when the scope ends, or immediately if it has already ended. */
  addCleanup(end: () => void): void {
    if (this.hasEnded) end();
    else this.cleanups.add(end);
  }

  end(): void {
    this.hasEnded = true;
    for (const end of this.cleanups) end();
    this.cleanups.clear();
  }

  private ownTimer(timer: Timer): Timer {
    const cancel = () => {
      timer.cancel();
      this.cleanups.delete(cancel);
    };
    this.addCleanup(cancel);
    return { cancel };
  }
}
