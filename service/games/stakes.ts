/** Where the players' coins are. */
export interface Purse {
  /** Refuses who has too few. */
  pay(nameId: number, coins: number): void;
  fill(nameId: number, coins: number): void;
}

/** What the people at a table have put in, until it is paid out, once and whole. */
export class Stakes {
  private readonly stakers = new Set<number>();
  private readonly payouts = new Map<number, number>();
  private status: 'off' | 'held' | 'settled' | 'refunded';

  constructor(
    private readonly purse: Purse,
    readonly stake: number,
  ) {
    this.status = stake ? 'held' : 'off';
  }

  take(nameId: number): void {
    if (this.status !== 'held' || this.stakers.has(nameId)) return;
    this.purse.pay(nameId, this.stake);
    this.stakers.add(nameId);
  }

  /** For somebody who leaves before the game has begun. */
  giveBack(nameId: number): void {
    if (this.status === 'held' && this.stakers.delete(nameId)) {
      this.purse.fill(nameId, this.stake);
    }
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
    const receivers = winners.length ? winners : [...this.stakers];
    receivers.forEach((nameId, index) => {
      // What cannot be divided goes to the first.
      const share = Math.floor(this.pot / receivers.length);
      const coins = share + (index < this.pot % receivers.length ? 1 : 0);
      this.payouts.set(nameId, coins);
      this.purse.fill(nameId, coins);
    });
  }
}
