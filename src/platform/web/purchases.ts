import type { Purchases } from '../purchases';

/** Browsers don't support in-app purchases. */
export class NoPurchases implements Purchases {
  readonly isAvailable = false;

  async buy(): Promise<void> {}
}
