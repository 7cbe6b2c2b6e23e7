/*
 * Records the product IDs passed to `buy` in order; each purchase succeeds.
 */
import type { Purchases } from '../purchases';

export class FakePurchases implements Purchases {
  isAvailable = true;
  readonly bought: string[] = [];

  async buy(productId: string): Promise<void> {
    this.bought.push(productId);
  }
}
