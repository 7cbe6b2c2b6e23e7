import { RecentMap } from '../shared/recent_map';
import type { Member } from './member';

/** As long as clients keep the state of a stay. */
const RECONNECT_WINDOW_MS = 24 * 3_600_000;
/** As long as a call waits for a lost connection. Until then, nobody else can take the name of a guest. */
const NAME_RESERVATION_MS = 30_000;
const MAX_DISCONNECTED = 10_000;

interface DisconnectedMember {
  readonly nameId: number;
  readonly nickname: string;
  readonly lostAt: number;
}

/** Members whose connection was lost. They haven't left the room, and may come back. */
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

  /** Members whose names are still reserved, since they may reconnect any moment. */
  get withReservedNames(): readonly DisconnectedMember[] {
    const since = Date.now() - NAME_RESERVATION_MS;
    return [...this.disconnected.values()].filter(({ lostAt }) => lostAt > since);
  }

  /** For members who have reconnected or were rejected: the next time, they enter like anybody else. */
  forget(nameId: number): void {
    this.disconnected.delete(nameId);
  }
}
