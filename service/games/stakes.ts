import { Refusal } from '../protocol/refusal';

/** Where a player's coins are. */
export interface Purse {
  readonly available: number;
  pay(coins: number): void;
  receive(coins: number): void;
}

/** Guests have none. */
export type FindPurse = (nameId: number) => Purse | undefined;

/** What the people at a table have put in, until it is paid out, once and whole. */
export class Stakes {
  /** By name id the purses that the stakes came from. */
  private readonly stakers = new Map<number, Purse>();
  private readonly payouts = new Map<number, number>();
  private status: 'off' | 'held' | 'settled' | 'refunded';

  constructor(
    private readonly purseOf: FindPurse,
    readonly stake: number,
  ) {
    this.status = stake ? 'held' : 'off';
  }

  take(nameId: number): void {
    if (this.status !== 'held' || this.stakers.has(nameId)) return;
    const purse = this.purseOf(nameId);
    if (!purse || purse.available < this.stake) throw new Refusal('NOT_ENOUGH_COINS');
    purse.pay(this.stake);
    this.stakers.set(nameId, purse);
  }

  /** For somebody who leaves before the game has begun. */
  giveBack(nameId: number): void {
    if (this.status !== 'held') return;
    this.stakers.get(nameId)?.receive(this.stake);
    this.stakers.delete(nameId);
  }

  /** Bots stake nothing and win nothing: where only they have won, everybody gets the own stake back. */
  settle(winners: number[]): void {
    const paid = winners.filter((nameId) => this.stakers.has(nameId));
    this.payOut(paid, paid.length ? 'settled' : 'refunded');
  }

  refund(): void {
    this.payOut([], 'refunded');
  }

  toJSON(): object {
    return {
      stake: this.stake,
      pot: this.pot,
      economyStatus: this.status,
      payouts: Object.fromEntries(this.payouts),
      wallet: { status: this.status === 'held' ? 'locked' : '' },
    };
  }

  private get pot(): number {
    return this.stake * this.stakers.size;
  }

  private payOut(winners: number[], status: 'settled' | 'refunded'): void {
    if (this.status !== 'held') return;
    this.status = status;
    const receivers = winners.length ? winners : [...this.stakers.keys()];
    receivers.forEach((nameId, index) => {
      // What cannot be divided goes to the first.
      const share = Math.floor(this.pot / receivers.length);
      const coins = share + (index < this.pot % receivers.length ? 1 : 0);
      this.payouts.set(nameId, coins);
      this.stakers.get(nameId)?.receive(coins);
    });
  }
}
