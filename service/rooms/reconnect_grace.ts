import { RecentMap } from '../shared/recent_map';
import type { Member } from './member';

/** Clients keep the state of a stay for the same time. */
const RECONNECT_WINDOW_MS = 24 * 3_600_000;
/** How long the name of a disconnected guest is reserved. Calls wait for a lost connection for the same time. */
const NAME_RESERVATION_MS = 30_000;
const MAX_DISCONNECTED = 10_000;

interface DisconnectedMember {
  readonly nameId: number;
  readonly nickname: string;
  readonly lostAt: number;
}

/** Members who have lost the connection, but haven't left the room and may reconnect. */
export class ReconnectGrace {
  private readonly disconnected = new RecentMap<number, DisconnectedMember>(MAX_DISCONNECTED);

  /** Called before a member leaves because of a lost connection. */
  expectBack({ nameId, nickname }: Member): void {
    this.disconnected.set(nameId, { nameId, nickname, lostAt: Date.now() });
  }

  canReturn(nameId: number): boolean {
    const lostAt = this.disconnected.get(nameId)?.lostAt ?? 0;
    return lostAt + RECONNECT_WINDOW_MS > Date.now();
  }

  /** Members whose names are still reserved, since they may reconnect at any moment. */
  get withReservedNames(): readonly DisconnectedMember[] {
    const since = Date.now() - NAME_RESERVATION_MS;
    return [...this.disconnected.values()].filter(({ lostAt }) => lostAt > since);
  }

  /** Called when a member has reconnected or was rejected. The next time, they enter like anybody else. */
  forget(nameId: number): void {
    this.disconnected.delete(nameId);
  }
}
