import { createAtom } from 'mobx';

/**
 * Tells whoever draws something that it has changed. Changes that come while this waits are told
 * together.
 */
export class ChangeSignal {
  private readonly atom = createAtom('Changes');
  private isScheduled = false;

  constructor(private readonly schedule: (notify: () => void) => void) {}

  /** The component or computed value that runs now hears of the next change. */
  reportObserved(): void {
    this.atom.reportObserved();
  }

  notify(): void {
    if (this.isScheduled) return;
    this.isScheduled = true;
    this.schedule(() => {
      this.isScheduled = false;
      this.atom.reportChanged();
    });
  }
}
