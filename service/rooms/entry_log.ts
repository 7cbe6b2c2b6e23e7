import { createHash } from 'node:crypto';
import { isoTimestamp } from '../shared/iso_timestamp';
import type { Member, MemberLook, Origin } from './member';
import { isServiceStaff } from './rights';

export interface Visit {
  nameId: number;
  nickname: string;
  rank: number;
  nameColorType: string;
  avatarIcon: string;
  look: MemberLook | undefined;
  origin: Origin;
  /** Whether the address and device are hidden from the room's staff, as for service staff. */
  isProtected: boolean;
  enteredAt: number;
  /** 0 while the member is in the room. */
  leftAt: number;
}

const MAX_VISITS = 10_000;

/**
 * A hash to show instead of the device id, which is secret: it replaces
 * the password of names used on that device.
 */
export function deviceHash({ device }: Origin): string {
  return device && createHash('sha256').update(device).digest('hex').slice(0, 12);
}

/** The visits to a room, stored oldest first. `latest` returns them newest first. */
export class EntryLog {
  private visits: Visit[] = [];

  enter(member: Member): void {
    const { nameId, nickname, rank, nameColorType, avatarIcon, look, origin } = member;
    const identity = { nameId, nickname, rank, nameColorType, avatarIcon, look, origin };
    const isProtected = isServiceStaff(member.authority);
    this.visits.push({ ...identity, isProtected, enteredAt: Date.now(), leftAt: 0 });
    if (this.visits.length > MAX_VISITS) this.visits.shift();
  }

  leave({ nameId }: Member): void {
    const visit = this.visits.findLast((one) => one.nameId === nameId && one.leftAt === 0);
    if (visit) visit.leftAt = Date.now();
  }

  clear(): void {
    this.visits = [];
  }

  find(nickname: string, address: string, device: string): Visit | undefined {
    return this.visits.findLast(
      (visit) =>
        !visit.isProtected &&
        visit.nickname === nickname &&
        visit.origin.address === address &&
        deviceHash(visit.origin) === device,
    );
  }

  latest(from: number, to: number): readonly object[] {
    const end = this.visits.length;
    return this.visits
      .slice(Math.max(end - to, 0), Math.max(end - from, 0))
      .reverse()
      .map(describe);
  }
}

function describe(visit: Visit): object {
  const { nickname, rank, nameColorType, avatarIcon, look, origin, enteredAt, leftAt } = visit;
  const identity = visit.isProtected
    ? { ipMasked: 'hidden' }
    : { ip: origin.address, device: deviceHash(origin) };
  return {
    name: nickname,
    type: rank,
    colorTp: nameColorType,
    icon: avatarIcon,
    imageUrl: look?.avatar || undefined,
    open: leftAt === 0,
    inDate: isoTimestamp(enteredAt),
    outDate: leftAt ? isoTimestamp(leftAt) : '0',
    durationSeconds: Math.floor(((leftAt || Date.now()) - enteredAt) / 1000),
    ...identity,
  };
}
