/** The device's own shop, which takes money. */
export interface Purchases {
  readonly isAvailable: boolean;
  /** Resolves once the user has paid or thought better of it. Servers credit what was bought. */
  buy(productId: string): Promise<void>;
}
