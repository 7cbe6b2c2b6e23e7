import { Refusal } from '../protocol/refusal';
import { isSameNickname } from '../shared/nicknames';
import { type Account, isExpired, type LastDay } from './accounts';
import type { ServiceState } from './service_state';

/**
 * A purchased rank in a room, for anybody who enters with this nickname,
 * and with this password as the room password.
 */
export interface Root {
  readonly rootId: number;
  readonly accountId: number;
  roomNumber: string;
  name: string;
  password: string;
  lastDay: LastDay;
}

export const ROOT_RANK = 7;
const FIRST_ID = 801;

export class Roots {
  private readonly list: Root[] = [];

  constructor(private readonly state: ServiceState) {}

  add(root: Omit<Root, 'rootId'>): void {
    this.list.push({ rootId: FIRST_ID + this.list.length, ...root });
  }

  of(accountId: number): Root[] {
    return this.list.filter((root) => root.accountId === accountId);
  }

  findByName(roomNumber: string, name: string): Root | undefined {
    return this.list.find(
      (root) => root.roomNumber === roomNumber && isSameNickname(root.name, name),
    );
  }

  /** Throws if the account can't have a root with this room, name or last day. */
  requireAvailable({ rooms }: Account, roomNumber: string, name: string, lastDay: LastDay): void {
    if (!rooms.has(roomNumber)) throw new Refusal('ROOM_NOT_FOUND');
    if (this.state.names.findByNickname(name)?.serviceRank) {
      throw new Refusal('ROOT_NAME_RESERVED_BY_GLOBAL_AUTHORITY');
    }
    if (this.findByName(roomNumber, name)) throw new Refusal('ROOT_ALREADY_EXISTS');
    requireWithinRoomPeriod(rooms.get(roomNumber)!, lastDay);
  }

  rankFor(roomNumber: string, name: string, password: string): number {
    const root = this.findByName(roomNumber, name);
    return root && root.password === password && !isExpired(root.lastDay) ? ROOT_RANK : 0;
  }
}

/** Throws if a root would last longer than its room. */
export function requireWithinRoomPeriod(roomEnd: LastDay, lastDay: LastDay): void {
  if (roomEnd !== null && (lastDay === null || lastDay > roomEnd)) {
    throw new Refusal('ROOT_PERIOD_OUTSIDE_ROOM');
  }
}
