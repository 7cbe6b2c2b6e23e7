/** Access to the players' coins. */
export interface Purse {
  /** Throws if the player has too few coins. */
  pay(nameId: number, coins: number): void;
  deposit(nameId: number, coins: number): void;
}

/** The players' stakes at a table. The whole pot is paid out, and only once. */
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

  /** Returns the stake of a player who leaves before the game has started. */
  giveBack(nameId: number): void {
    if (this.status === 'held' && this.stakers.delete(nameId)) {
      this.purse.deposit(nameId, this.stake);
    }
  }

  /**
   * Pays the winners. Bots neither stake nor win coins: if only bots
   * have won, all players get their stakes back.
   */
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
      // If the pot can't be divided evenly, the first receivers get one coin more.
      const share = Math.floor(this.pot / receivers.length);
      const coins = share + (index < this.pot % receivers.length ? 1 : 0);
      this.payouts.set(nameId, coins);
      this.purse.deposit(nameId, coins);
    });
  }
}
