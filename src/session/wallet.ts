import { makeAutoObservable } from 'mobx';
import type { Timer } from '../platform/clock';
import { platform } from '../platform/platform';
import { SERVER_LAG_MS } from '../remote/optimistic_value';
import { firstOf, integerOrNull, type JsonObject } from '../text/lenient_json';

/** The user's coins as the servers last told them. They outlast the room. */
class Wallet {
  /** null until told. */
  balance: number | null = null;
  /** Set aside for orders that are still to be carried out. */
  held = 0;
  /** The name in a room for which the balance was told, null when it was told for the account. */
  payer: number | null = null;
  private lastRequest = 0;
  private lastApplied = 0;
  /** Runs while servers that are asked may still tell what was before the last change. */
  private recentChange: Timer | null = null;

  constructor() {
    makeAutoObservable<Wallet, 'lastRequest' | 'lastApplied' | 'recentChange'>(this, {
      lastRequest: false,
      lastApplied: false,
      recentChange: false,
    });
  }

  /** Takes over what a message names of something that has just changed the balance. */
  apply(data: JsonObject, payer: number | null = null): void {
    this.clearRecentChange();
    this.ask(payer)(data);
    if (coinsOf(data, BALANCE) === null) return;
    this.recentChange = platform.clock.after(SERVER_LAG_MS, () => this.clearRecentChange());
  }

  /**
   * Begins a question. What comes back takes its answer, which counts unless something newer has
   * been told meanwhile: a slow answer never brings an old balance back.
   */
  ask(payer: number | null = null): (data: JsonObject) => void {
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

  /** Takes over what was known when the app was last open, until something is told. */
  recall(data: JsonObject): void {
    if (this.balance !== null) return;
    this.balance = coinsOf(data, BALANCE);
    this.held = coinsOf(data, HELD) ?? 0;
  }

  /** Nobody is signed in any more. */
  forget(): void {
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
