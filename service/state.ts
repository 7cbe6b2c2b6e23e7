/*
 * Holds the state that all rooms share: networks, rooms, protected names, bans, private messages
 * and remembered guests. The constructor builds it from the seed. Lookups by id start with the
 * members present in rooms, and delivery with tell depends on that, while correspondent also finds
 * people who are away.
 */
import { Bans } from './bans';
import { type Correspondent, PrivateMessages } from './private_messages';
import { Refusal } from './requests';
import { type Authority, serviceAuthority } from './rights';
import { type Member, Room } from './room';
import type { NetworkSeed, Seed } from './seed';
import type { VoiceRelay } from './voice_relay';
import { Push } from './wire';

export const FIRST_GUEST_ID = 1_900_000_000;
/** Guests who come back from the same device keep their id, and so their private messages. */
const MAX_REMEMBERED_GUESTS = 20_000;

export interface ProtectedName {
  nameId: number;
  nickname: string;
  password: string;
  colorTp: string;
  fileType: string;
  /** Authority over the whole service, from 6 on. */
  serviceRank: number;
  /** Devices on which the password was given. */
  devices: Set<string>;
}

/** Everything the service knows. */
export class ServiceState {
  readonly networks: NetworkSeed[];
  readonly rooms: Map<string, Room>;
  readonly names: Map<number, ProtectedName>;
  readonly bans = new Bans();
  /**
   * The lookup is wrapped in a function because this field is set up before the constructor body
   * has filled the rooms.
   */
  readonly privateMessages = new PrivateMessages((nameId) => this.find(nameId));
  private readonly guests = new Map<string, Correspondent>();
  private lastGuestId = FIRST_GUEST_ID;

  constructor(
    seed: Seed,
    readonly voice: VoiceRelay,
  ) {
    this.networks = seed.networks;
    this.names = new Map(
      seed.names.map(({ serviceRank = 0, colorTp = '0', fileType = '1', ...name }) => [
        name.nameId,
        { ...name, serviceRank, colorTp, fileType, devices: new Set<string>() },
      ]),
    );
    // All rooms receive this same map, with rank 0 for names that have no room rank.
    const staff = new Map(seed.names.map(({ nameId, roomRank = 0 }) => [nameId, roomRank]));
    this.rooms = new Map(seed.rooms.map((room) => [room.number, new Room({ ...room, staff })]));
  }

  room(number: string): Room {
    const room = this.rooms.get(number.trim());
    if (!room) throw new Refusal('ROOM_NOT_FOUND');
    return room;
  }

  nameOf(nickname: string): ProtectedName | undefined {
    const wanted = nickname.toLowerCase();
    return [...this.names.values()].find((name) => name.nickname.toLowerCase() === wanted);
  }

  /** Somebody who is in a room now. */
  find(nameId: number): Member | undefined {
    for (const room of this.rooms.values()) {
      const member = room.members.get(nameId);
      if (member) return member;
    }
    return undefined;
  }

  tell(nameId: number, op: string, data: object): void {
    // Somebody who is in no room misses the push; it isn't kept for later.
    this.find(nameId)?.receive(new Push(op, data));
  }

  /** Anybody who can be written to, present or not. */
  correspondent(nameId: number): Correspondent | undefined {
    // A member who is present comes first, so the nickname in use now wins over the protected one.
    const known = this.find(nameId) ?? this.names.get(nameId);
    if (known) return { nameId, nickname: known.nickname };
    return [...this.guests.values()].find((guest) => guest.nameId === nameId);
  }

  /**
   * Without a device nothing is remembered, so each call gives a new id. The counter rises before
   * use, which makes the first id 1_900_000_001.
   */
  guestId(nickname: string, device: string): number {
    const key = `${device}\n${nickname.toLowerCase()}`;
    const known = device ? this.guests.get(key) : undefined;
    if (known) return known.nameId;
    this.lastGuestId += 1;
    if (device) this.guests.set(key, { nameId: this.lastGuestId, nickname });
    if (this.guests.size > MAX_REMEMBERED_GUESTS) {
      // A map keeps insertion order, so the first key is the guest added longest ago; coming back
      // doesn't renew the place. An evicted guest gets a new id next time.
      const [oldest] = this.guests.keys();
      if (oldest !== undefined) this.guests.delete(oldest);
    }
    return this.lastGuestId;
  }

  authorityIn(room: Room, nameId: number): Authority {
    const serviceRank = this.names.get(nameId)?.serviceRank ?? 0;
    // A service rank replaces the rank in the room altogether; names without one, and guests, get
    // what the room grants.
    return serviceRank ? serviceAuthority(serviceRank) : room.authorityOf(nameId);
  }

  tick(now: number): void {
    for (const room of this.rooms.values()) room.tick(now);
  }
}
