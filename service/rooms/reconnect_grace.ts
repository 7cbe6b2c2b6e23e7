import { RecentMap } from '../shared/recent_map';
import type { Member } from './member';

/** As long as clients keep what somebody has in the room. */
const RECONNECT_WINDOW_MS = 24 * 3_600_000;
/** As long as a call waits for them: nobody takes the name of a guest whose line breaks. */
const NAME_RESERVATION_MS = 30_000;
const MAX_DISCONNECTED = 10_000;

interface DisconnectedMember {
  readonly nameId: number;
  readonly nickname: string;
  readonly lostAt: number;
}

/** Those inside a room whose connection was lost: they never left, and may come back. */
export class ReconnectGrace {
  private readonly disconnected = new RecentMap<number, DisconnectedMember>(MAX_DISCONNECTED);

  /** Before somebody leaves whose connection is lost. */
  expectBack({ nameId, nickname }: Member): void {
    this.disconnected.set(nameId, { nameId, nickname, lostAt: Date.now() });
  }

  isAwaited(nameId: number): boolean {
    const lostAt = this.disconnected.get(nameId)?.lostAt ?? 0;
    return lostAt + RECONNECT_WINDOW_MS > Date.now();
  }

  /** Those whose names are kept, since they may come straight back. */
  get soon(): readonly DisconnectedMember[] {
    const since = Date.now() - NAME_RESERVATION_MS;
    return [...this.disconnected.values()].filter(({ lostAt }) => lostAt > since);
  }

  /** Who is back, or was turned away, comes like anybody else the next time. */
  forget(nameId: number): void {
    this.disconnected.delete(nameId);
  }
}
