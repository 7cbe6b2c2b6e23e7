import { Refusal } from '../protocol/refusal';

/** The coins of one account. Whatever is bought under any of its names is paid from here. */
export class Wallet {
  /** Set aside for orders that are still to be carried out. */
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
