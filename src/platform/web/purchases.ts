import type { Purchases } from '../purchases';

/** Browsers have no shop. */
export class NoPurchases implements Purchases {
  readonly isAvailable = false;

  async buy(): Promise<void> {}
}
