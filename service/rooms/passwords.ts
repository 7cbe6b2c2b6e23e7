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

  /** Whether somebody knows what is needed to change the password. */
  mayChange(kind: 'admin' | 'master', password: string, code: string): boolean {
    return this.passwords[kind] === password && (kind === 'admin' || this.passwords.code === code);
  }

  set(kind: 'admin' | 'master' | 'code', newPassword: string): void {
    // The passwords of a room tell ranks apart.
    const isNew = kind !== 'code' && newPassword !== this.passwords[kind];
    if (isNew && this.rankFor(newPassword) > 0) throw new Refusal('PASSWORD_TAKEN');
    this.passwords[kind] = newPassword;
  }
}
