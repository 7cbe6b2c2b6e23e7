import { makeAutoObservable, observableRef } from 'mobx';

/** One network of the directory: a group of rooms. */
export interface NetworkRow {
  readonly Web_id: string;
  readonly Web_name_ar: string;
  readonly Web_name_en: string;
  readonly Web_user_no: string;
  readonly Web_room_no: string;
  readonly Web_image: string;
  /** "0" for a regular network. */
  readonly Web_type: string;
}

/** One room of the directory. */
export interface RoomRow {
  readonly All_port: string;
  readonly All_namear: string;
  readonly All_nameen: string;
  readonly All_count: string;
  readonly All_number: string;
  /** "150" marks a featured room. */
  readonly All_size: string;
  readonly All_netid: string;
  readonly All_desc: string;
  readonly All_image: string;
  readonly All_lock: string;
  /** The room's colour as text. */
  readonly All_style: string;
}

/** The networks and rooms of the last refresh. */
export class Directory {
  networks: readonly NetworkRow[] = [];
  rooms: readonly RoomRow[] = [];

  constructor() {
    makeAutoObservable(this, { networks: observableRef, rooms: observableRef });
  }

  refill(networks: readonly NetworkRow[], rooms: readonly RoomRow[]): void {
    this.networks = networks;
    this.rooms = rooms;
  }

  get regularNetworks(): readonly NetworkRow[] {
    return this.networks.filter((network) => network.Web_type === '0');
  }

  get featuredRooms(): readonly RoomRow[] {
    return this.rooms.filter((room) => room.All_size === '150');
  }

  /** Rooms with somebody inside, the featured ones left out. */
  get occupiedRooms(): readonly RoomRow[] {
    return this.rooms.filter((room) => room.All_size !== '150' && Number(room.All_count) > 0);
  }

  /** The people in all rooms together. */
  get DirectoryUsersTotal(): number {
    return this.rooms.reduce((sum, room) => sum + (Number.parseInt(room.All_count, 10) || 0), 0);
  }

  /** The room of that number. Rows move with every refresh: keep the number, not the row. */
  roomByNumber(number: string): RoomRow | undefined {
    const wanted = number.trim();
    return this.rooms.find((room) => room.All_number.trim() === wanted);
  }
}
