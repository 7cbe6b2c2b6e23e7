import { Refusal } from '../protocol/refusal';

/** The coins of one account, which pay for purchases with any of its names. */
export class Wallet {
  /** Coins that are reserved for pending orders. */
  held = 0;

  constructor(public coins = 0) {}

  get available(): number {
    return this.coins - this.held;
  }

  pay(price: number): void {
    if (this.coins < price) throw new Refusal('INSUFFICIENT_COINS');
    if (this.available < price) throw new Refusal('INSUFFICIENT_SERVICE_AVAILABLE_COINS');
    this.coins -= price;
  }

  hold(price: number): void {
    this.pay(price);
    this.coins += price;
    this.held += price;
  }

  release(price: number): void {
    this.held -= price;
  }
}
