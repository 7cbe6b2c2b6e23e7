import type { Purchases } from '../purchases';

/** Browsers have no in-app purchases. */
export class NoPurchases implements Purchases {
  readonly isAvailable = false;

  async buy(): Promise<void> {}
}
