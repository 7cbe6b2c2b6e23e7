import { Refusal } from '../protocol/refusal';
import { ADMIN_RANK, GENERAL_MASTER_RANK, MEMBER_RANK } from './rights';

export interface PasswordSeed {
  member?: string;
  admin?: string;
  master?: string;
  /** Needed to change the master password. */
  code?: string;
}

/** Who enters with one of a room's passwords has the rank that goes with it. */
export class RoomPasswords {
  constructor(private readonly passwords: PasswordSeed = {}) {}

  rankFor(password: string): number {
    const { member, admin, master } = this.passwords;
    if (password === '') return 0;
    if (password === master) return GENERAL_MASTER_RANK;
    if (password === admin) return ADMIN_RANK;
    return password === member ? MEMBER_RANK : 0;
  }

  has(kind: 'master' | 'code'): boolean {
    return Boolean(this.passwords[kind]);
  }

  /** What the room's owner decides needs no earlier password. */
  set(kind: 'master' | 'code', to: string): void {
    if (kind === 'master') this.requireFree(to);
    this.passwords[kind] = to;
  }

  change(kind: 'admin' | 'master', from: string, to: string, code: string): void {
    const isKnown = this.passwords[kind] === from;
    const hasCode = kind === 'admin' || this.passwords.code === code;
    if (!isKnown || !hasCode) throw new Refusal('PASSWORD_WRONG');
    if (to !== from) this.requireFree(to);
    this.passwords[kind] = to;
  }

  /** The passwords of a room tell ranks apart. */
  private requireFree(password: string): void {
    if (this.rankFor(password) > 0) throw new Refusal('PASSWORD_TAKEN');
  }
}
