import { Refusal } from '../protocol/refusal';
import { type Day, daysUntil } from '../shared/days';
import { Wallet } from './wallet';

/** The last day of something that was bought, null for what stays for ever. */
export type LastDay = Day | null;

export const isExpired = (lastDay: LastDay): boolean => lastDay !== null && daysUntil(lastDay) < 0;

/** Something bought for the account as a whole, not for one name or room. */
export interface AccountService {
  serviceId: number;
  kind: 'premium_entrance' | 'chat_box' | 'entry_cover' | 'sound_emoji';
  productId: string;
  /** What it shows, such as the name of an entrance. */
  assetRef: string;
  lastDay: LastDay;
  /** The protected name that it adorns. */
  boundNameId?: number;
}

export interface Account {
  accountId: number;
  username: string;
  email: string;
  /** "" for an account that only ever signed in with e-mail codes. */
  password: string;
  /** Whether a code has come back from the e-mail address: anybody can sign up with it. */
  isProved: boolean;
  mobile: string;
  avatarIndex: number;
  wallet: Wallet;
  /** What belongs to it: protected names by their id, rooms by their number. */
  names: Map<number, LastDay>;
  rooms: Map<string, LastDay>;
  services: AccountService[];
}

/** Whether the room is theirs to run; one that has ended just stays in their list. */
export function runsRoom({ rooms }: Account, number: string): boolean {
  const lastDay = rooms.get(number);
  return lastDay !== undefined && !isExpired(lastDay);
}

type Identity = Pick<Account, 'username' | 'email' | 'password'>;
export type AccountSeed = Identity &
  Pick<Account, 'accountId'> &
  Partial<Omit<Account, 'wallet'>> & { coins?: number };

const FIRST_NEW_ID = 5001;

/** The people who have signed up, each known by an e-mail address in any letter case. */
export class Accounts {
  private readonly byId = new Map<number, Account>();

  constructor(seeds: AccountSeed[]) {
    for (const seed of seeds) this.add({ isProved: true, ...structuredClone(seed) });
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
    return this.add({ accountId: FIRST_NEW_ID + this.byId.size, ...identity });
  }

  /** Whose name it is, if anybody's. */
  ownerOf(nameId: number): Account | undefined {
    return [...this.byId.values()].find((account) => account.names.has(nameId));
  }

  /** Takes coins from the account behind a name; returns what is left. Guests have none. */
  pay(nameId: number, coins: number): number {
    const wallet = this.ownerOf(nameId)?.wallet;
    if (!wallet || wallet.available < coins) throw new Refusal('NOT_ENOUGH_COINS');
    wallet.pay(coins);
    return wallet.coins;
  }

  fill(nameId: number, coins: number): void {
    const wallet = this.ownerOf(nameId)?.wallet;
    if (wallet) wallet.coins += coins;
  }

  private add({ coins, ...seed }: AccountSeed): Account {
    const account = {
      isProved: false,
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
