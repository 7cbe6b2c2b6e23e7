import { type DirectoryRoom, isFeatured, type Network } from '../model/directory';
import { perOwner } from '../session/per_owner';
import { searchKey } from '../text/search_key';

/** The id of the network that lists the featured rooms of all networks. */
export const FEATURED_NETWORK = '1';

export interface ListedRoom {
  readonly room: DirectoryRoom;
  readonly network: Network | undefined;
  readonly featured: boolean;
  readonly busy: boolean;
}

/**
 * Prepares the rooms for display. Rooms with more members come first; among those with equally many,
 * featured rooms come first. Called once for each new directory: searches and filters only select from
 * the result.
 */
export function listRooms(
  rooms: readonly DirectoryRoom[],
  networks: readonly Network[],
): readonly ListedRoom[] {
  const byId = new Map(networks.map((network) => [network.id, network]));
  return rooms
    .map((room) => ({ room, featured: isFeatured(room) }))
    .sort(
      (a, b) => b.room.memberCount - a.room.memberCount || Number(b.featured) - Number(a.featured),
    )
    .map(({ room, featured }) => ({
      room,
      network: byId.get(room.networkId),
      featured,
      busy: room.memberCount !== 0,
    }));
}

/** The searchable text of each room, created at the first search. */
const searchTexts = perOwner(({ room, network }: ListedRoom) => {
  const { nameAr, nameEn, description, number } = room;
  const networkNames = network ? `${network.nameAr} ${network.nameEn}` : '';
  const fields = searchKey([nameAr, nameEn, description, `#${number}`, networkNames].join('\n'));
  // `line` joins all fields, so that a search can match text that spans two of them.
  return { fields, line: fields.replace(/\n+/g, ' ') };
});

export interface RoomFilters {
  /** "" for all networks. */
  readonly networkId: string;
  readonly busyOnly: boolean;
  /** Limits the result to these room numbers; null for no limit. */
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
      (!networkId || isListedIn(networkId, entry)) &&
      (!busyOnly || entry.busy) &&
      (!favorites || favorites.has(entry.room.number)) &&
      (!wanted || searchTexts(entry).line.includes(wanted)),
  );
}

/** Searches the whole directory. The search text must occur within a single field of a room. */
export function searchRooms(rooms: readonly ListedRoom[], search: string): readonly ListedRoom[] {
  const wanted = searchKey(search);
  return wanted ? rooms.filter((entry) => searchTexts(entry).fields.includes(wanted)) : rooms;
}

/** Featured rooms are listed under `FEATURED_NETWORK` only, not in their own network. */
function isListedIn(networkId: string, { room, featured }: ListedRoom): boolean {
  return networkId === FEATURED_NETWORK ? featured : !featured && room.networkId === networkId;
}
