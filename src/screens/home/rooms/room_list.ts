import type { NetworkRow, RoomRow } from '../../../model/directory';

/** The network that stands for the featured rooms of all networks. */
export const FEATURED_NETWORK = '1';

export interface ListedRoom {
  readonly room: RoomRow;
  readonly network: NetworkRow | undefined;
  readonly featured: boolean;
  readonly busy: boolean;
  /** All that a search looks at, in small letters, one part a line. */
  readonly parts: string;
  /** The same on one line, so that a search may run from one part into the next. */
  readonly line: string;
}

/**
 * The rooms as they are listed: the fullest first, among equals the featured ones. This is done once
 * for each new directory; what the user then types or taps only picks from it.
 */
export function listRooms(
  rooms: readonly RoomRow[],
  networks: readonly NetworkRow[],
): readonly ListedRoom[] {
  const byId = new Map(networks.map((network) => [network.Web_id, network]));
  return rooms
    .map((room) => ({ room, users: usersIn(room), featured: isFeatured(room) }))
    .sort((a, b) => b.users - a.users || Number(b.featured) - Number(a.featured))
    .map(({ room, featured }) => {
      const network = byId.get(room.All_netid);
      const parts = [
        room.All_namear,
        room.All_nameen,
        room.All_desc,
        room.All_number,
        network ? `${network.Web_name_ar} ${network.Web_name_en}` : '',
      ];
      return {
        room,
        network,
        featured,
        busy: room.All_count !== '0',
        parts: parts.join('\n').toLowerCase(),
        line: parts.join(' ').toLowerCase(),
      };
    });
}

export interface RoomFilters {
  /** "" for all networks. */
  readonly networkId: string;
  readonly busyOnly: boolean;
  /** The only rooms to keep; all when null. */
  readonly favorites: ReadonlySet<string> | null;
  readonly search: string;
}

export function filterRooms(
  rooms: readonly ListedRoom[],
  { networkId, busyOnly, favorites, search }: RoomFilters,
): readonly ListedRoom[] {
  const wanted = searchKey(search);
  return rooms.filter(
    (entry) =>
      (!networkId || isIn(networkId, entry)) &&
      (!busyOnly || entry.busy) &&
      (!favorites || favorites.has(entry.room.All_number)) &&
      entry.line.includes(wanted),
  );
}

/** The rooms of the whole directory that have the text in one of their parts. */
export function searchRooms(rooms: readonly ListedRoom[], search: string): readonly ListedRoom[] {
  const wanted = searchKey(search);
  return rooms.filter((entry) => entry.parts.includes(wanted));
}

function searchKey(search: string): string {
  return search.trim().toLowerCase();
}

/** Featured rooms are listed together, not in their own networks. */
function isIn(networkId: string, { room, featured }: ListedRoom): boolean {
  return networkId === FEATURED_NETWORK ? featured : !featured && room.All_netid === networkId;
}

function isFeatured(room: RoomRow): boolean {
  return room.All_size === '150';
}

function usersIn(room: RoomRow): number {
  return Number.parseInt(room.All_count, 10) || 0;
}
