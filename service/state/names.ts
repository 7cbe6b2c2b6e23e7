import { createHash, randomUUID } from 'node:crypto';
import type { EntranceEffect } from '../rooms/member';
import { type Day, dayIn } from '../shared/days';
import { RecentMap } from '../shared/recent_map';

/** Guests' ids begin here, those of simulated members after them. */
export const FIRST_GUEST_ID = 1_900_000_000;
export const FIRST_SIMULATED_ID = 1_950_000_000;
const FIRST_BOUGHT_ID = 10_001;
const MAX_REMEMBERED_GUESTS = 20_000;
const MAX_TOKENS = 10_000;
const TOKEN_MS = 10 * 60_000;

export interface ProtectedName {
  nameId: number;
  nickname: string;
  password: string;
  /** Needed to win the name back; "" for none. */
  code: string;
  since: Day;
  /** How often somebody entered a room under it. */
  uses: number;
  nameColorType: string;
  /** Of the account, 0 to 7. */
  tier: number;
  entrance?: EntranceEffect;
  /** Authority over the whole service, from 6 on. */
  serviceRank: number;
  /** Devices on which the password was given. */
  devices: Set<string>;
}

export interface Correspondent {
  nameId: number;
  nickname: string;
}

interface Guest {
  nickname: string;
  /** Device and nickname: who has both is the same guest. */
  key: string;
}

/** Who there is, present or not: the owners of protected names, and guests. */
export class Names {
  private readonly names = new Map<number, ProtectedName>();
  private nextId = FIRST_BOUGHT_ID;
  private readonly tokens = new RecentMap<string, { nameId: number; until: number }>(MAX_TOKENS);
  private readonly guests = new RecentMap<number, Guest>(MAX_REMEMBERED_GUESTS);

  protect(
    name: Pick<ProtectedName, 'nickname' | 'password' | 'tier'> & Partial<ProtectedName>,
  ): ProtectedName {
    const nameId = name.nameId ?? this.nextId++;
    const usual = { code: '', since: dayIn(0), uses: 0, nameColorType: '0', serviceRank: 0 };
    const kept = { ...usual, devices: new Set<string>(), ...name, nameId };
    this.names.set(nameId, kept);
    return kept;
  }

  /** Whoever holds it enters under the name without its password. It works for a few minutes. */
  issueToken(nameId: number): string {
    const token = randomUUID();
    this.tokens.set(token, { nameId, until: Date.now() + TOKEN_MS });
    return token;
  }

  withToken(token: string): ProtectedName | undefined {
    const issued = this.tokens.get(token);
    return issued && issued.until > Date.now() ? this.names.get(issued.nameId) : undefined;
  }

  remove(nameId: number): void {
    this.names.delete(nameId);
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
    const guest = this.guests.get(nameId);
    return guest && { nameId, nickname: guest.nickname };
  }

  /**
   * The same at every start, where the device is known: clients remember whom they wrote to, and
   * an id that went to somebody else would bring them a stranger's messages.
   */
  guestId(nickname: string, device: string): number {
    const key = `${device || randomUUID()}\n${nickname.toLowerCase()}`;
    const hash = createHash('sha256').update(key).digest().readUInt32BE();
    let nameId = FIRST_GUEST_ID + (hash % (FIRST_SIMULATED_ID - FIRST_GUEST_ID));
    while ((this.guests.get(nameId)?.key ?? key) !== key) nameId += 1;
    this.guests.set(nameId, { nickname, key });
    return nameId;
  }
}
