import { randomBytes, randomUUID } from 'node:crypto';

export const MAX_SESSIONS = 5;

/** One device on which an account is signed in. */
export interface AccountSession {
  readonly sessionId: string;
  /** Proves every request of the device. */
  readonly token: string;
  readonly accountId: number;
  readonly userAgent: string;
  readonly createdAt: Date;
  lastIp: string;
  lastSeenAt: Date;
}

type Device = Pick<AccountSession, 'userAgent' | 'lastIp'>;

export class AccountSessions {
  private sessions: AccountSession[] = [];

  /** Signs the account in on one more device; beyond the most allowed, the oldest one goes. */
  begin(accountId: number, device: Device): AccountSession {
    const now = new Date();
    const session = {
      sessionId: randomUUID(),
      token: randomBytes(24).toString('base64url'),
      accountId,
      createdAt: now,
      lastSeenAt: now,
      ...device,
    };
    const evicted = this.of(accountId).slice(MAX_SESSIONS - 1);
    this.sessions = [session, ...this.sessions.filter((other) => !evicted.includes(other))];
    return session;
  }

  findByToken(token: string): AccountSession | undefined {
    return this.sessions.find((session) => session.token === token);
  }

  /** The newest first. */
  of(accountId: number): AccountSession[] {
    return this.sessions.filter((session) => session.accountId === accountId);
  }

  end(ended: AccountSession): void {
    this.sessions = this.sessions.filter((session) => session !== ended);
  }

  /** Leaves the account only this one device, and tells how many others it had. */
  endOthers(kept: AccountSession): number {
    const others = this.of(kept.accountId).filter((session) => session !== kept);
    for (const other of others) this.end(other);
    return others.length;
  }
}
