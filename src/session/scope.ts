import type { Timer } from '../platform/clock';
import { platform } from '../platform/platform';

/** Owns everything that a connection started; ending the scope ends it all. */
export class Scope {
  private readonly cleanups = new Set<() => void>();
  private hasEnded = false;

  get ended(): boolean {
    return this.hasEnded;
  }

  /** Runs once after the time, unless the scope has ended by then. */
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

  /** Runs once something has lasted for the time. What this returns is to be told again and again whether it does. */
  whenLasting(run: () => void): (isActive: boolean, milliseconds: number) => void {
    let timer: Timer | null = null;
    return (isActive, milliseconds) => {
      if (!isActive) timer?.cancel();
      timer = isActive ? (timer ?? this.after(milliseconds, run)) : null;
    };
  }

  /** Keeps what ends something that was started; it runs when the scope ends. */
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
