import { makeAutoObservable } from 'mobx';
import { type Data, firstOf, textOf } from '../text/lenient';

/** The user's coins as the server last told them. They outlast the room. */
class Wallet {
  /** null until told. */
  balance: number | null = null;

  constructor() {
    makeAutoObservable(this);
  }

  /** Takes over the balance that a message names, if it does. */
  follow(payer: Data): void {
    const told = textOf(firstOf(payer, 'balanceAfter', 'balance_after', 'balance'));
    if (/^\d+$/.test(told)) this.balance = Number(told);
  }
}

export const wallet = new Wallet();
