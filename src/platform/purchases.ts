/** The device's own store for in-app purchases. */
export interface Purchases {
  readonly isAvailable: boolean;
  /**
   * Buys a product. Resolves once the user has paid or canceled. The server then credits the purchase to
   * the account.
   */
  buy(productId: string): Promise<void>;
}
