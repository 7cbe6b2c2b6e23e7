import { createAtom } from 'mobx';

/**
 * Tells whoever draws something that it has changed. Changes that come while this waits are told
 * together.
 */
export class ChangeSignal {
  private readonly atom = createAtom('Changes');
  private isDue = false;

  constructor(private readonly wait: (tell: () => void) => void) {}

  /** The component or computed value that runs now hears of the next change. */
  reportObserved(): void {
    this.atom.reportObserved();
  }

  notify(): void {
    if (this.isDue) return;
    this.isDue = true;
    this.wait(() => {
      this.isDue = false;
      this.atom.reportChanged();
    });
  }
}
