import type { Origin } from './member';

interface Ban {
  /** What recognises the banned person: name and device, the device alone, or the address. */
  by: 'member' | 'device' | 'address';
  nameId: number;
  nickname: string;
  origin: Origin;
  reason: string;
  actor: string;
  until: number;
}

function recognises(ban: Ban, nameId: number, { device, address }: Origin): boolean {
  if (ban.by === 'address') return ban.origin.address === address;
  const sameDevice = device !== '' && ban.origin.device === device;
  return sameDevice || (ban.by === 'member' && ban.nameId === nameId);
}

/** The bans of one room, or those of the whole service. */
export class Bans {
  private list: Ban[] = [];

  add(ban: Ban): void {
    this.list.push(ban);
  }

  lift(by: Ban['by'], nameId: number, nickname: string): boolean {
    const before = this.list.length;
    this.list = this.list.filter(
      (ban) => ban.by !== by || (ban.nameId !== nameId && ban.nickname !== nickname),
    );
    return this.list.length < before;
  }

  has(nameId: number, origin: Origin): boolean {
    const now = Date.now();
    this.list = this.list.filter((ban) => ban.until > now);
    return this.list.some((ban) => recognises(ban, nameId, origin));
  }
}
