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
  private lastQuestion = 0;
  private lastAnswered = 0;
  /** Runs while servers that are asked may still tell what was before the last change. */
  private change: Timer | null = null;

  constructor() {
    makeAutoObservable<Wallet, 'lastQuestion' | 'lastAnswered' | 'change'>(this, {
      lastQuestion: false,
      lastAnswered: false,
      change: false,
    });
  }

  /** Takes over what a message names of something that has just changed the balance. */
  apply(told: JsonObject, payer: number | null = null): void {
    this.endChange();
    this.ask(payer)(told);
    if (coinsOf(told, BALANCE) === null) return;
    this.change = platform.clock.after(SERVER_LAG_MS, () => this.endChange());
  }

  /**
   * Begins a question. What comes back takes its answer, which counts unless something newer has
   * been told meanwhile: a slow answer never brings an old balance back.
   */
  ask(payer: number | null = null): (told: JsonObject) => void {
    this.lastQuestion += 1;
    const question = this.lastQuestion;
    const isBehind = this.change !== null && payer === this.payer;
    return (told) => {
      const balance = coinsOf(told, BALANCE);
      if (balance === null || isBehind || question < this.lastAnswered) return;
      this.lastAnswered = question;
      this.balance = balance;
      this.payer = payer;
      this.held = coinsOf(told, HELD) ?? this.held;
    };
  }

  /** Takes over what was known when the app was last open, until something is told. */
  recall(told: JsonObject): void {
    if (this.balance !== null) return;
    this.balance = coinsOf(told, BALANCE);
    this.held = coinsOf(told, HELD) ?? 0;
  }

  /** Nobody is signed in any more. */
  forget(): void {
    this.endChange();
    this.balance = null;
    this.payer = null;
    this.held = 0;
    this.lastQuestion += 1;
    this.lastAnswered = this.lastQuestion;
  }

  private endChange(): void {
    this.change?.cancel();
    this.change = null;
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

function coinsOf(told: JsonObject, keys: readonly string[]): number | null {
  const coins = integerOrNull(firstOf(told, ...keys));
  return coins !== null && coins >= 0 ? coins : null;
}
