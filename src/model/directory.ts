import { makeAutoObservable, observableRef } from 'mobx';

/** A group of rooms in the directory. */
export interface Network {
  readonly id: string;
  readonly nameAr: string;
  readonly nameEn: string;
  readonly memberCount: number;
  readonly roomCount: number;
  readonly imagePath: string;
  readonly isSpecial: boolean;
}

/** Who may enter: everybody, only people with a higher rank than guest, or those admitted at the door. */
export type RoomLock = 'open' | 'closed' | 'door';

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
  /** The color as received from the server; may be invalid. */
  readonly color: string;
}

/** The networks and rooms of the last refresh. */
export class Directory {
  networks: readonly Network[] = [];
  rooms: readonly DirectoryRoom[] = [];

  constructor() {
    makeAutoObservable(this, { networks: observableRef, rooms: observableRef });
  }

  update(networks: readonly Network[], rooms: readonly DirectoryRoom[]): void {
    this.networks = networks;
    this.rooms = rooms;
  }

  get regularNetworks(): readonly Network[] {
    return this.networks.filter((network) => !network.isSpecial);
  }

  get featuredRooms(): readonly DirectoryRoom[] {
    return this.rooms.filter(isFeatured);
  }

  /** The number of people in all rooms. */
  get memberCount(): number {
    return this.rooms.reduce((sum, room) => sum + room.memberCount, 0);
  }

  /** Finds a room by its number. Each refresh creates new room objects: keep the number, not the room. */
  roomByNumber(number: string): DirectoryRoom | undefined {
    const wanted = number.trim();
    return this.rooms.find((room) => room.number.trim() === wanted);
  }
}

/** Servers mark a room as featured by giving it this capacity. */
const FEATURED_CAPACITY = 150;

export function isFeatured(room: Pick<DirectoryRoom, 'capacity'>): boolean {
  return room.capacity === FEATURED_CAPACITY;
}
