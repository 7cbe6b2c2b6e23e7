import { Invitations } from '../games/invitations';
import { GameTables } from '../games/tables';
import { Push } from '../protocol/push';
import { Refusal } from '../protocol/refusal';
import { type Ban, Bans } from '../rooms/bans';
import type { Member } from '../rooms/member';
import { Room, type RoomInit } from '../rooms/room';
import type { StaffSeed } from '../rooms/staff';
import { isSameNickname } from '../shared/nicknames';
import { RecentMap } from '../shared/recent_map';
import type { VoiceRelay } from '../voice/voice_relay';
import { AccountSessions } from './account_sessions';
import { type AccountSeed, Accounts } from './accounts';
import { Calls } from './calls';
import { type Correspondent, Names, type ProtectedName } from './names';
import { PasswordThrottle } from './password_throttle';
import { PrivateMessages } from './private_messages';
import { Profiles } from './profiles';
import { RateLimits } from './rate_limits';
import { Roots } from './roots';
import { type SendMail, SignInCodes } from './sign_in_codes';
import { type Product, Store } from './store';

export interface Network {
  id: string;
  nameAr: string;
  nameEn: string;
  /** The number of the network's icon, 0 to 68. */
  icon: number;
}

interface NameSeed
  extends Pick<ProtectedName, 'nameId' | 'nickname' | 'password' | 'tier' | 'entrance'> {
  /** The rank in every room: 1 member, 2 admin, 3 super admin, 4 master, 10 owner. */
  roomRank?: number;
  serviceRank?: number;
}

/** The initial data of a service. */
export interface Seed {
  networks: Network[];
  names: NameSeed[];
  accounts: AccountSeed[];
  rooms: Omit<RoomInit, 'staff'>[];
  products: Product[];
}

/** The state of the whole service. */
export class ServiceState {
  readonly networks: Network[];
  readonly rooms: Map<string, Room>;
  readonly names = new Names();
  readonly profiles = new Profiles();
  readonly bans = new Bans('service');
  readonly accounts: Accounts;
  readonly passwordThrottle = new PasswordThrottle();
  readonly rateLimits = new RateLimits();
  readonly accountSessions = new AccountSessions();
  readonly signInCodes: SignInCodes;
  readonly roots = new Roots(this);
  readonly store: Store;
  readonly games: GameTables;
  readonly invitations = new Invitations();
  readonly privateMessages = new PrivateMessages((nameId) => this.findMember(nameId));
  /** The latest gifts, by sender and by the id from the client, which repeats a gift if the reply was lost. */
  readonly gifts = new RecentMap<string, true>(10_000);
  /** A newer version of the app, which is announced to each client that connects. */
  update?: object;

  readonly calls = new Calls((nameId) => this.findMember(nameId));

  constructor(
    seed: Seed,
    readonly voice: VoiceRelay,
    sendMail: SendMail,
  ) {
    this.accounts = new Accounts(seed.accounts);
    this.games = new GameTables(this.accounts);
    this.signInCodes = new SignInCodes(sendMail);
    this.networks = seed.networks;
    this.store = new Store(this, seed.products);
    const staff: StaffSeed[] = [];
    for (const { roomRank = 0, serviceRank = 0, ...name } of seed.names) {
      this.names.protect({ ...name, serviceRank });
      const { nameId, nickname } = name;
      if (roomRank > 0) staff.push({ nameId, nickname, rank: roomRank });
    }
    this.rooms = new Map(seed.rooms.map((room) => [room.number, new Room({ ...room, staff })]));
  }

  room(number: string): Room {
    const room = this.rooms.get(number.trim());
    if (!room) throw new Refusal('ROOM_NOT_FOUND');
    return room;
  }

  /** Finds a ban from this room or a service-wide one, and the list that contains it. */
  findBan(room: Room, id: string): { ban: Readonly<Ban>; bans: Bans } {
    for (const bans of [room.bans, room.serverBans, this.bans]) {
      const ban = bans.find(id);
      if (ban) return { ban, bans };
    }
    throw new Refusal('BAN_NOT_FOUND');
  }

  /** Finds a member who is in a room now. */
  findMember(nameId: number): Member | undefined {
    for (const room of this.rooms.values()) {
      const member = room.members.get(nameId);
      if (member) return member;
    }
    return undefined;
  }

  /** Whether somebody with this nickname is in a room, is waiting at a door, or has just lost the connection. */
  isNicknameInUse(nickname: string): boolean {
    return [...this.rooms.values()].some(({ members, door, reconnectGrace }) =>
      [...members.values(), ...door.applicants, ...reconnectGrace.withReservedNames].some((one) =>
        isSameNickname(one.nickname, nickname),
      ),
    );
  }

  /**
   * Called before a member leaves because of a lost connection. Their calls
   * and cameras may continue after a reconnect.
   */
  holdForReconnect(member: Member): void {
    if (!member.room) return;
    this.calls.holdForReconnect(member);
    member.room.cameras.holdForReconnect(member);
    member.room.reconnectGrace.expectBack(member);
  }

  pushTo(nameId: number, op: string, data: object): void {
    this.findMember(nameId)?.receive(new Push(op, data));
  }

  /** Finds somebody who can receive private messages, online or not. */
  correspondent(nameId: number): Correspondent | undefined {
    return this.findMember(nameId) ?? this.names.correspondent(nameId);
  }

  tick(now: number): void {
    this.store.tick(now);
    // Must run before the rooms end any turns: otherwise the time at
    // the mic since the last tick would not count.
    this.profiles.tick(now, this.rooms.values());
    for (const room of this.rooms.values()) room.tick(now);
    this.calls.tick(now);
  }
}
