import { RecentMap } from '../shared/recent_map';

/** Guests' ids begin here, those of simulated members after them. */
export const FIRST_GUEST_ID = 1_900_000_000;
export const FIRST_SIMULATED_ID = 1_950_000_000;
/** Guests who come back from the same device keep their id, and so their private messages. */
const MAX_REMEMBERED_GUESTS = 20_000;

export interface ProtectedName {
  nameId: number;
  nickname: string;
  password: string;
  nameColorType: string;
  /** Of the account, 0 to 7. */
  tier: number;
  /** Authority over the whole service, from 6 on. */
  serviceRank: number;
  /** Devices on which the password was given. */
  devices: Set<string>;
}

export interface Correspondent {
  nameId: number;
  nickname: string;
}

/** Who there is, present or not: the owners of protected names, and guests. */
export class Names {
  private readonly names = new Map<number, ProtectedName>();
  private readonly guests = new RecentMap<string, Correspondent>(MAX_REMEMBERED_GUESTS);
  private lastGuestId = FIRST_GUEST_ID;

  protect(name: ProtectedName): void {
    this.names.set(name.nameId, name);
  }

  get(nameId: number): ProtectedName | undefined {
    return this.names.get(nameId);
  }

  withNickname(nickname: string): ProtectedName | undefined {
    const wanted = nickname.toLowerCase();
    return [...this.names.values()].find((name) => name.nickname.toLowerCase() === wanted);
  }

  correspondent(nameId: number): Correspondent | undefined {
    const name = this.names.get(nameId);
    if (name) return { nameId, nickname: name.nickname };
    return [...this.guests.values()].find((guest) => guest.nameId === nameId);
  }

  guestId(nickname: string, device: string): number {
    const key = `${device}\n${nickname.toLowerCase()}`;
    const known = device ? this.guests.get(key) : undefined;
    if (known) return known.nameId;
    this.lastGuestId += 1;
    if (device) this.guests.set(key, { nameId: this.lastGuestId, nickname });
    return this.lastGuestId;
  }
}
