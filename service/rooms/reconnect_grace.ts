import { RecentMap } from '../shared/recent_map';
import { matchesPerson, type PersonIdentifier } from './bans';
import type { Member, Origin } from './member';

/** Clients keep the state of a stay for the same time. */
const RECONNECT_WINDOW_MS = 24 * 3_600_000;
/** How long the name of a disconnected guest is reserved. Calls wait for a lost connection for the same time. */
const NAME_RESERVATION_MS = 30_000;
const MAX_DISCONNECTED = 10_000;

interface DisconnectedMember {
  readonly nameId: number;
  readonly nickname: string;
  readonly origin: Origin;
  readonly lostAt: number;
}

/** Members who have lost the connection, but haven't left the room and may reconnect. */
export class ReconnectGrace {
  private readonly disconnected = new RecentMap<number, DisconnectedMember>(MAX_DISCONNECTED);
  /** The name ids of those who were inside when the room was last closed, and haven't begun a new stay since. */
  private insideAtClosing = new Set<number>();

  /** Called before a member leaves because of a lost connection. */
  expectBack({ nameId, nickname, origin }: Member): void {
    this.disconnected.set(nameId, { nameId, nickname, origin, lostAt: Date.now() });
  }

  /** Called when the room's lock changes to closed. */
  roomClosed(nameIdsInside: Iterable<number>): void {
    this.insideAtClosing = new Set(nameIdsInside);
  }

  /** Whether somebody who is returning was inside when the room was closed. */
  wasInsideAtClosing(nameId: number): boolean {
    return this.insideAtClosing.has(nameId);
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

  /** Called when somebody has entered, perhaps after a lost connection. */
  entered(nameId: number): void {
    // If they weren't expected back, this is a new stay.
    if (!this.canReturn(nameId)) this.insideAtClosing.delete(nameId);
    this.forget(nameId);
  }

  /** Called when a member was rejected. The next time, they enter like anybody else. */
  forget(nameId: number): void {
    this.disconnected.delete(nameId);
  }

  /**
   * Called when somebody is banned. Even after the ban, they enter like anybody else. Ranks needn't be checked:
   * those who outrank the ban's author don't need to be expected back.
   */
  forgetBanned(ban: PersonIdentifier): void {
    for (const { nameId, origin } of this.disconnected.values()) {
      if (matchesPerson(ban, nameId, origin)) this.forget(nameId);
    }
  }
}
