import { Refusal } from '../protocol/refusal';
import { isSameNickname, nicknameKey } from '../shared/nicknames';
import type { Origin } from './member';
import {
  type Authority,
  OWNER_RANK,
  requireGrantable,
  requireManageable,
  roomAuthority,
} from './rights';

export interface StaffSeed {
  /** The id of the protected name to which the account belongs. It needs no separate password in the room. */
  nameId: number;
  nickname: string;
  rank: number;
}

interface Account {
  id: string;
  nameId: number;
  name: string;
  /** The password for using the account in the room; "" if it belongs to a protected name. */
  password: string;
  rank: number;
  rights: string;
  /** The color of the name, for masters. */
  color: string;
  /** Whether the account only works on the first device on which it is used. */
  isLocked: boolean;
  device: string;
}

export interface AccountChange {
  action: 'add' | 'update' | 'delete';
  adminId?: string | undefined;
  name: string;
  roleCode: number;
  password?: string | undefined;
  perms?: string | undefined;
  masterColorCode?: string | undefined;
  locked: boolean;
}

const MASTER_RANK = 4;
/** The initial color of every account. */
const NO_COLOR = '1';
const SHORTEST_PASSWORD = 4;
const MAX_ACCOUNTS = 500;

/** The staff accounts of a room. Each gives its user a rank, and exactly the rights that are ticked. */
export class Staff {
  private readonly accounts = new Map<string, Account>();
  private readonly owners: ReadonlySet<number>;
  private lastId = 0;

  constructor(seeds: readonly StaffSeed[]) {
    this.owners = new Set(seeds.filter(({ rank }) => rank === OWNER_RANK).map((one) => one.nameId));
    for (const { nameId, nickname: name, rank } of seeds) {
      if (rank === OWNER_RANK) continue;
      const { rights } = roomAuthority(rank);
      const look = { color: NO_COLOR, isLocked: false, device: '' };
      this.save({ id: this.newId(), nameId, name, password: '', rank, rights, ...look });
    }
  }

  /** The authority of a protected name, which needs no password for its staff account. */
  authorityOf(nameId: number, origin: Origin): Authority {
    if (this.owners.has(nameId)) return roomAuthority(OWNER_RANK);
    return this.authorityOnDevice(origin, (account) => account.nameId === nameId);
  }

  authorityWith(nickname: string, password: string, origin: Origin): Authority {
    return this.authorityOnDevice(
      origin,
      (one) =>
        one.password !== '' && one.password === password && isSameNickname(one.name, nickname),
    );
  }

  private authorityOnDevice(origin: Origin, matches: (account: Account) => boolean): Authority {
    const account = [...this.accounts.values()].find(matches);
    if (!account) return roomAuthority(0);
    if (account.isLocked) account.device ||= origin.device;
    const isWrongDevice = account.isLocked && account.device !== origin.device;
    return isWrongDevice ? roomAuthority(0) : this.authorityOfAccount(account.id);
  }

  /** The current authority of an account, or a guest's authority if the account was deleted. */
  authorityOfAccount(accountId: string): Authority {
    const account = this.accounts.get(accountId);
    if (!account) return roomAuthority(0);
    const { rank, rights } = account;
    const color = rank >= MASTER_RANK && account.color !== NO_COLOR ? account.color : undefined;
    return { rank, source: rank > 1 ? 'admin' : 'member', rights, accountId, color };
  }

  /** Returns the id of the account that was added, changed or deleted. */
  change(actor: Authority, change: AccountChange): string {
    requireManageable(actor, change.roleCode);
    const name = change.name.replace(/\s+/g, ' ').trim();
    if (change.action === 'add') return this.add(actor, name, change);
    const account = this.accounts.get(change.adminId ?? '');
    if (!account) throw new Refusal('ADMIN_NOT_FOUND');
    requireManageable(actor, account.rank);
    if (change.action === 'delete') this.accounts.delete(account.id);
    else this.update(actor, account, name, change);
    return account.id;
  }

  /** Clients in the room send 4 for both master ranks. If the account has the higher one, it keeps that. */
  resolveRank({ roleCode, adminId = '' }: AccountChange): number {
    const before = this.accounts.get(adminId)?.rank ?? 0;
    return roleCode === MASTER_RANK ? Math.max(roleCode, before) : roleCode;
  }

  /** Whether the change would create another master. */
  createsMaster({ roleCode, adminId = '' }: AccountChange): boolean {
    return roleCode >= MASTER_RANK && (this.accounts.get(adminId)?.rank ?? 0) < MASTER_RANK;
  }

  toJSON(): readonly object[] {
    return [...this.accounts.values()].reverse().map((account) => ({
      id: account.id,
      name: account.name,
      type: account.rank,
      perms: account.rights.slice(0, 15),
      locked: account.isLocked,
      color: account.color,
    }));
  }

  private add(actor: Authority, name: string, change: AccountChange): string {
    if (this.accounts.size >= MAX_ACCOUNTS) throw new Refusal('TOO_MANY_ADMINS');
    const account = { id: this.newId(), nameId: 0, name, password: '', device: '' };
    const defaults = { rank: 0, rights: '', color: '', isLocked: false };
    this.update(actor, { ...account, ...defaults }, name, change);
    return account.id;
  }

  private update(actor: Authority, before: Account, name: string, change: AccountChange): void {
    const { roleCode, perms = '', masterColorCode = before.color || NO_COLOR, locked } = change;
    // Whoever sets the password can then use the account, unless it belongs to a protected name.
    const gainsControl = before.nameId === 0 && !!change.password?.trim();
    requireGrantable(actor, perms, gainsControl ? '' : before.rights);
    const isTaken = [...this.accounts.values()].some(
      (other) => other.id !== before.id && isSameNickname(other.name, name),
    );
    if (nicknameKey(name) === '' || isSameNickname(name, 'master')) throw new Refusal('BAD_NAME');
    if (isTaken) throw new Refusal('ADMIN_ALREADY_EXISTS');
    const password = change.password?.trim() || before.password;
    if (before.nameId === 0 && password.length < SHORTEST_PASSWORD) {
      throw new Refusal('BAD_PASSWORD');
    }
    this.save({
      ...before,
      // The nickname of a protected name can't be changed here.
      name: before.nameId ? before.name : name,
      password,
      rank: roleCode,
      rights: perms.padEnd(16, '0'),
      color: masterColorCode,
      isLocked: locked,
      device: locked ? before.device : '',
    });
  }

  private save(account: Account): void {
    this.accounts.set(account.id, account);
  }

  private newId(): string {
    this.lastId += 1;
    return String(this.lastId);
  }
}
