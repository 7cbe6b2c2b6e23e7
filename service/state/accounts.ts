import { Refusal } from '../protocol/refusal';
import { type Day, daysUntil } from '../shared/days';
import { Wallet } from './wallet';

/** The last day of a purchase; null if it never expires. */
export type LastDay = Day | null;

export const isExpired = (lastDay: LastDay): boolean => lastDay !== null && daysUntil(lastDay) < 0;

/** Something bought for the account as a whole, not for one name or room. */
export interface AccountService {
  serviceId: number;
  kind: 'premium_entrance' | 'chat_box' | 'entry_cover' | 'sound_emoji';
  productId: string;
  /** What the purchase contains, such as the name of an entrance effect. */
  assetRef: string;
  lastDay: LastDay;
  /** The protected name for which it is used. */
  boundNameId?: number;
}

export interface Account {
  accountId: number;
  username: string;
  email: string;
  /** "" if the account has only ever been used with e-mail codes. */
  password: string;
  /**
   * Whether the user has proved that the e-mail address is theirs, with a code that was sent there. Without a
   * code, anybody can sign up with any address.
   */
  isEmailVerified: boolean;
  mobile: string;
  avatarIndex: number;
  wallet: Wallet;
  /** The account's protected names by id, and its rooms by number, each with its last day. */
  names: Map<number, LastDay>;
  rooms: Map<string, LastDay>;
  services: AccountService[];
}

/** Whether the account may manage a room. An expired room only stays in its list. */
export function managesRoom({ rooms }: Account, number: string): boolean {
  const lastDay = rooms.get(number);
  return lastDay !== undefined && !isExpired(lastDay);
}

type Identity = Pick<Account, 'username' | 'email' | 'password'>;
export type AccountSeed = Identity &
  Pick<Account, 'accountId'> &
  Partial<Omit<Account, 'wallet'>> & { coins?: number };

const FIRST_NEW_ID = 5001;

/** The accounts. Each is identified by its e-mail address, ignoring case. */
export class Accounts {
  /** How many coins new accounts get. */
  newAccountCoins = 0;
  private readonly byId = new Map<number, Account>();

  constructor(seeds: AccountSeed[]) {
    for (const seed of seeds) this.add({ isEmailVerified: true, ...structuredClone(seed) });
  }

  get(accountId: number): Account | undefined {
    return this.byId.get(accountId);
  }

  findByEmail(email: string): Account | undefined {
    const wanted = email.trim().toLowerCase();
    return [...this.byId.values()].find((account) => account.email.toLowerCase() === wanted);
  }

  create(identity: Identity): Account {
    if (this.findByEmail(identity.email)) throw new Refusal('EMAIL_EXISTS');
    const accountId = FIRST_NEW_ID + this.byId.size;
    return this.add({ accountId, coins: this.newAccountCoins, ...identity });
  }

  /** The account that owns a name, if any. */
  ownerOf(nameId: number): Account | undefined {
    return [...this.byId.values()].find((account) => account.names.has(nameId));
  }

  /** Takes coins from the account that owns a name, and returns the new balance. Guests have no coins. */
  pay(nameId: number, coins: number): number {
    const wallet = this.ownerOf(nameId)?.wallet;
    if (!wallet || wallet.available < coins) throw new Refusal('NOT_ENOUGH_COINS');
    wallet.pay(coins);
    return wallet.coins;
  }

  deposit(nameId: number, coins: number): void {
    const wallet = this.ownerOf(nameId)?.wallet;
    if (wallet) wallet.coins += coins;
  }

  private add({ coins, ...seed }: AccountSeed): Account {
    const account = {
      isEmailVerified: false,
      mobile: '',
      avatarIndex: 0,
      wallet: new Wallet(coins),
      names: new Map(),
      rooms: new Map(),
      services: [],
      ...seed,
    };
    this.byId.set(account.accountId, account);
    return account;
  }
}
