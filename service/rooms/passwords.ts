import { Refusal } from '../protocol/refusal';
import { ADMIN_RANK, GENERAL_MASTER_RANK, MEMBER_RANK } from './rights';

export interface PasswordSeed {
  member?: string;
  admin?: string;
  master?: string;
  /** Required for changing the master password. */
  code?: string;
}

/** The passwords of a room. Each gives a rank to those who enter with it. */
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

  /** Whether the current password is correct. To change the master password, the code must be correct, too. */
  mayChange(kind: 'admin' | 'master', password: string, code: string): boolean {
    return this.passwords[kind] === password && (kind === 'admin' || this.passwords.code === code);
  }

  set(kind: 'admin' | 'master' | 'code', newPassword: string): void {
    // Passwords must be unique, since each gives a different rank.
    const isNew = kind !== 'code' && newPassword !== this.passwords[kind];
    if (isNew && this.rankFor(newPassword) > 0) throw new Refusal('PASSWORD_TAKEN');
    this.passwords[kind] = newPassword;
  }
}
