import { Refusal } from '../protocol/refusal';

/** The coins of each name; guests have none. */
export class Wallets {
  private readonly coins = new Map<number, number>();

  balanceOf(nameId: number): number {
    return this.coins.get(nameId) ?? 0;
  }

  fill(nameId: number, coins: number): void {
    this.coins.set(nameId, this.balanceOf(nameId) + coins);
  }

  /** Returns what is left. */
  pay(nameId: number, price: number): number {
    const left = this.balanceOf(nameId) - price;
    if (left < 0) throw new Refusal('NOT_ENOUGH_COINS');
    this.coins.set(nameId, left);
    return left;
  }
}
