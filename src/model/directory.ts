import { makeAutoObservable, observableRef } from 'mobx';

/** One network of the directory: a group of rooms. */
export interface Network {
  readonly id: string;
  readonly nameAr: string;
  readonly nameEn: string;
  readonly memberCount: number;
  readonly roomCount: number;
  readonly imagePath: string;
  readonly isSpecial: boolean;
}

/** Who gets in: everybody, nobody, or whom a moderator lets in at the door. */
export type RoomLock = 'open' | 'closed' | 'door';

/** One room of the directory. */
export interface DirectoryRoom {
  readonly audioPort: string;
  readonly nameAr: string;
  readonly nameEn: string;
  readonly memberCount: number;
  readonly number: string;
  readonly capacity: number;
  readonly networkId: string;
  readonly description: string;
  readonly imagePath: string;
  readonly lock: RoomLock;
  /** As told: it may be no colour. */
  readonly color: string;
}

/** The networks and rooms of the last refresh. */
export class Directory {
  networks: readonly Network[] = [];
  rooms: readonly DirectoryRoom[] = [];

  constructor() {
    makeAutoObservable(this, { networks: observableRef, rooms: observableRef });
  }

  refill(networks: readonly Network[], rooms: readonly DirectoryRoom[]): void {
    this.networks = networks;
    this.rooms = rooms;
  }

  get regularNetworks(): readonly Network[] {
    return this.networks.filter((network) => !network.isSpecial);
  }

  get featuredRooms(): readonly DirectoryRoom[] {
    return this.rooms.filter(isFeatured);
  }

  /** The people in all rooms together. */
  get memberCount(): number {
    return this.rooms.reduce((sum, room) => sum + room.memberCount, 0);
  }

  /** The room of that number. Rooms are new with every refresh: keep the number, not the room. */
  roomByNumber(number: string): DirectoryRoom | undefined {
    const wanted = number.trim();
    return this.rooms.find((room) => room.number.trim() === wanted);
  }
}

/** Servers mark a featured room by its size. */
const FEATURED_CAPACITY = 150;

export function isFeatured(room: Pick<DirectoryRoom, 'capacity'>): boolean {
  return room.capacity === FEATURED_CAPACITY;
}
