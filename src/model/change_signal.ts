import { createAtom } from 'mobx';

/**
 * Notifies MobX observers of changes. Changes that occur before the scheduled notification are
 * reported together.
 */
export class ChangeSignal {
  private readonly atom = createAtom('Changes');
  private isScheduled = false;

  constructor(private readonly schedule: (notify: () => void) => void) {}

  /** Subscribes the component or computed value that is being evaluated to future changes. */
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
