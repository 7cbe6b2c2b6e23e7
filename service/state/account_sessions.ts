import { randomBytes, randomUUID } from 'node:crypto';

export const MAX_SESSIONS = 5;

/** The session of an account on one device. */
export interface AccountSession {
  readonly sessionId: string;
  /** Authenticates the requests of the device. */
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

  /** Signs the account in on another device. Above `MAX_SESSIONS`, the oldest session ends. */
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

  /** The sessions of an account, newest first. */
  of(accountId: number): AccountSession[] {
    return this.sessions.filter((session) => session.accountId === accountId);
  }

  end(ended: AccountSession): void {
    this.sessions = this.sessions.filter((session) => session !== ended);
  }
}
