import { stablePrefixOf } from '../../src/text/ip_subnet';
import { isoTimestamp } from '../shared/iso_timestamp';
import { deviceHash } from './entry_log';
import type { Origin } from './member';
import { type Authority, isBelow } from './rights';
import type { Actor } from './staff_log';

/** Identifies a banned person. */
export interface PersonIdentifier {
  /** By name or device, by device only, or by address. */
  by: 'member' | 'device' | 'address';
  nameId: number;
  origin: Origin;
}

interface BanInit extends PersonIdentifier {
  nickname: string;
  reason: string;
  until: number;
}

export interface Ban extends BanInit {
  id: string;
  actor: string;
  actorNameId: number;
  /** The actor's authority at the time of the ban. */
  authority: Authority;
  since: number;
}

export function matchesPerson(
  ban: PersonIdentifier,
  nameId: number,
  { device, address }: Origin,
): boolean {
  if (ban.by === 'address') {
    return address !== '' && stablePrefixOf(ban.origin.address) === stablePrefixOf(address);
  }
  const sameDevice = device !== '' && ban.origin.device === device;
  // Without a device id, only the name is left to recognize the person.
  const matchesByName = ban.by === 'member' || ban.origin.device === '';
  return sameDevice || (matchesByName && ban.nameId === nameId);
}

const SERVER_SCOPES = { member: 'BAND_ID', device: 'BAND_PC', address: 'BAND_IP' };
const SCOPES = {
  room: { member: 'BLOCK_ID', device: 'BLOCK_ID', address: 'BLOCK_IP' },
  server: SERVER_SCOPES,
  service: SERVER_SCOPES,
};

/**
 * `room`: bans by a room's staff. `server`: bans from a room that only higher ranks make
 * and lift. `service`: bans from all rooms.
 */
export type BanScope = keyof typeof SCOPES;

export class Bans {
  private list: Ban[] = [];
  private lastId = 0;

  constructor(readonly scope: BanScope) {}

  add({ nickname, nameId, authority }: Actor, ban: BanInit): void {
    this.lastId += 1;
    const id = `${this.scope}-${this.lastId}`;
    const banActor = { actor: nickname, actorNameId: nameId, authority };
    this.list.push({ ...ban, ...banActor, id, since: Date.now() });
  }

  lift(by: Ban['by'], nameId: number, nickname: string): boolean {
    const before = this.list.length;
    this.list = this.list.filter(
      (ban) => ban.by !== by || (ban.nameId !== nameId && ban.nickname !== nickname),
    );
    return this.list.length < before;
  }

  find(id: string): Readonly<Ban> | undefined {
    return this.list.find((ban) => ban.id === id);
  }

  liftById(id: string): void {
    this.list = this.list.filter((ban) => ban.id !== id);
  }

  /**
   * A ban only applies to members with a lower rank than its author. So moderators who ban an address that
   * they share can still return, and so can their superiors.
   */
  isBanned(authority: Authority, nameId: number, origin: Origin): boolean {
    this.dropExpired();
    return this.list.some(
      (ban) => isBelow(authority, ban.authority) && matchesPerson(ban, nameId, origin),
    );
  }

  /** The bans in the format that a room's administration panel expects, newest first. */
  toJSON(): readonly object[] {
    return this.rowsWhere(() => true);
  }

  /** Like `toJSON`, but only the bans that match the filter. */
  rowsWhere(filter: (ban: Readonly<Ban>) => boolean): readonly object[] {
    this.dropExpired();
    const shown = this.list.filter(filter).reverse();
    return shown.map(({ id, by, nickname, origin, actor, since, until }) => ({
      id,
      name: nickname,
      scope: SCOPES[this.scope][by],
      ip: origin.address,
      device: deviceHash(origin),
      admin: actor,
      date: isoTimestamp(since),
      duration: Number.isFinite(until) ? Math.round((until - since) / 1000) : 0,
    }));
  }

  private dropExpired(): void {
    const now = Date.now();
    this.list = this.list.filter((ban) => ban.until > now);
  }
}
