import { createAtom } from 'mobx';

/** Notifies MobX observers of a change. Changes that occur before the scheduled notification share it. */
export class ChangeSignal {
  private readonly atom = createAtom('Changes');
  private isScheduled = false;

  constructor(private readonly schedule: (notify: () => void) => void) {}

  /** Makes the running component or computed value follow future changes. */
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
