import { makeAutoObservable } from 'mobx';
import type { Timer } from '../platform/clock';
import { platform } from '../platform/platform';
import { SERVER_LAG_MS } from '../remote/lagging_value';
import { firstOf, integerOrNull, type JsonObject } from '../text/lenient_json';

/** The user's coins, as last reported by a server. The balance is kept when the user leaves a room. */
class Wallet {
  /** null until a server has reported the balance. */
  balance: number | null = null;
  /** Coins reserved for orders that haven't been carried out yet. */
  held = 0;
  /** The id of the nickname that the balance belongs to; null for the account's balance. */
  payer: number | null = null;
  private lastRequest = 0;
  private lastApplied = 0;
  /** Runs for a while after a change, when servers may still reply with the old balance. */
  private recentChange: Timer | null = null;

  constructor() {
    makeAutoObservable<Wallet, 'lastRequest' | 'lastApplied' | 'recentChange'>(this, {
      lastRequest: false,
      lastApplied: false,
      recentChange: false,
    });
  }

  /** Applies a message about something that has just changed the balance. */
  apply(data: JsonObject, payer: number | null = null): void {
    this.clearRecentChange();
    this.beginRequest(payer)(data);
    if (coinsOf(data, BALANCE) === null) return;
    this.recentChange = platform.clock.after(SERVER_LAG_MS, () => this.clearRecentChange());
  }

  /**
   * Called before requesting the balance. Pass the reply to the returned function, which ignores it if it
   * may be outdated: a slow reply must not bring back an old balance.
   */
  beginRequest(payer: number | null = null): (data: JsonObject) => void {
    this.lastRequest += 1;
    const request = this.lastRequest;
    const mayBeStale = this.recentChange !== null && payer === this.payer;
    return (data) => {
      const balance = coinsOf(data, BALANCE);
      if (balance === null || mayBeStale || request < this.lastApplied) return;
      this.lastApplied = request;
      this.balance = balance;
      this.payer = payer;
      this.held = coinsOf(data, HELD) ?? this.held;
    };
  }

  /** Restores the balance from the last time the app was open, until a server reports the current one. */
  restore(data: JsonObject): void {
    if (this.balance !== null) return;
    this.balance = coinsOf(data, BALANCE);
    this.held = coinsOf(data, HELD) ?? 0;
  }

  /** Called when the user has signed out. */
  reset(): void {
    this.clearRecentChange();
    this.balance = null;
    this.payer = null;
    this.held = 0;
    this.lastRequest += 1;
    this.lastApplied = this.lastRequest;
  }

  private clearRecentChange(): void {
    this.recentChange?.cancel();
    this.recentChange = null;
  }
}

export const wallet = new Wallet();

const BALANCE = [
  'walletCoins',
  'prc_s',
  'walletBalance',
  'balanceAfter',
  'balance_after',
  'balance',
];

const HELD = ['pendingCommitmentCoins'];

function coinsOf(data: JsonObject, keys: readonly string[]): number | null {
  const coins = integerOrNull(firstOf(data, ...keys));
  return coins !== null && coins >= 0 ? coins : null;
}
