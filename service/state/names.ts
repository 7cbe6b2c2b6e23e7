import { createHash, randomUUID } from 'node:crypto';
import type { EntranceEffect } from '../rooms/member';
import { nicknameKey } from '../shared/nicknames';
import { RecentMap } from '../shared/recent_map';
import type { AccountSession } from './account_sessions';

/** The ids of guests and simulated members start here. */
export const FIRST_GUEST_ID = 1_900_000_000;
export const FIRST_SIMULATED_ID = 1_950_000_000;
/**
 * How many bits of the hash are left out of a guest's id. The remaining 52 are too many to find a device id
 * that results in another guest's id by brute force.
 */
const DISCARDED_HASH_BITS = 12n;
const FIRST_BOUGHT_ID = 10_001;
const MAX_REMEMBERED_GUESTS = 20_000;
const MAX_TOKENS = 10_000;
const TOKEN_MS = 10 * 60_000;

export interface ProtectedName {
  nameId: number;
  nickname: string;
  password: string;
  /** The code for recovering the name; "" if there is none. */
  code: string;
  /** When the name was protected. */
  since: string;
  /** How often somebody has entered a room with this name. */
  uses: number;
  /** The tier of the name, 1 to 7. */
  tier: number;
  entrance?: EntranceEffect;
  /** The rank over the whole service, from 6 on; 0 for none. */
  serviceRank: number;
  /** Devices on which the password has been entered. */
  devices: Set<string>;
}

interface NameToken {
  nameId: number;
  issuedFor: AccountSession;
  until: number;
}

export interface Correspondent {
  nameId: number;
  nickname: string;
}

/** Everybody who can receive private messages, online or not: the owners of protected names, and guests. */
export class Names {
  private readonly names = new Map<number, ProtectedName>();
  private nextId = FIRST_BOUGHT_ID;
  private readonly tokens = new RecentMap<string, NameToken>(MAX_TOKENS);
  /** The nicknames of the latest guests, by name id. */
  private readonly guests = new RecentMap<number, string>(MAX_REMEMBERED_GUESTS);

  protect(
    name: Pick<ProtectedName, 'nickname' | 'password' | 'tier'> & Partial<ProtectedName>,
  ): ProtectedName {
    const nameId = name.nameId ?? this.nextId++;
    const defaults = {
      code: '',
      since: new Date().toISOString(),
      uses: 0,
      serviceRank: 0,
    };
    const protectedName = { ...defaults, devices: new Set<string>(), ...name, nameId };
    this.names.set(nameId, protectedName);
    return protectedName;
  }

  /** Returns a token that can be used instead of the name's password for a few minutes. */
  issueToken(nameId: number, issuedFor: AccountSession): string {
    const token = randomUUID();
    this.tokens.set(token, { nameId, issuedFor, until: Date.now() + TOKEN_MS });
    return token;
  }

  /** Returns undefined if the token is invalid. */
  findToken(token: string): Readonly<NameToken> | undefined {
    const issued = this.tokens.get(token);
    return issued && issued.until > Date.now() && this.names.has(issued.nameId)
      ? issued
      : undefined;
  }

  revokeTokens(isEnded: (session: AccountSession) => boolean): void {
    for (const [token, { issuedFor }] of this.tokens) {
      if (isEnded(issuedFor)) this.tokens.delete(token);
    }
  }

  remove(nameId: number): void {
    this.names.delete(nameId);
  }

  get(nameId: number): ProtectedName | undefined {
    return this.names.get(nameId);
  }

  findByNickname(nickname: string): ProtectedName | undefined {
    const wanted = nicknameKey(nickname);
    return [...this.names.values()].find((name) => nicknameKey(name.nickname) === wanted);
  }

  correspondent(nameId: number): Correspondent | undefined {
    const name = this.names.get(nameId);
    if (name) return { nameId, nickname: name.nickname };
    const nickname = this.guests.get(nameId);
    return nickname === undefined ? undefined : { nameId, nickname };
  }

  /**
   * The id of a guest. If the device is known, the id stays the same after a restart: clients remember the
   * ids to which they wrote, and would send private messages to a stranger if somebody else got the same id.
   */
  guestId(nickname: string, device: string): number {
    const key = `${device || randomUUID()}\n${nicknameKey(nickname)}`;
    const hash = createHash('sha256').update(key).digest().readBigUInt64BE() >> DISCARDED_HASH_BITS;
    const nameId = FIRST_GUEST_ID + Number(hash);
    this.guests.set(nameId, nickname);
    return nameId;
  }
}
