import { type DirectoryRoom, isFeatured, type Network } from '../model/directory';
import { perOwner } from '../session/per_owner';
import { searchKey } from '../text/search_key';

/** The network that stands for the featured rooms of all networks. */
export const FEATURED_NETWORK = '1';

export interface ListedRoom {
  readonly room: DirectoryRoom;
  readonly network: Network | undefined;
  readonly featured: boolean;
  readonly busy: boolean;
}

/**
 * The rooms as they are listed: the fullest first, among equals the featured ones. This is done once
 * for each new directory; what the user then types or taps only picks from it.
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

/** What a search looks at in each room, read when somebody first searches. */
const searchTexts = perOwner(({ room, network }: ListedRoom) => {
  const { nameAr, nameEn, description, number } = room;
  const networkNames = network ? `${network.nameAr} ${network.nameEn}` : '';
  const fields = searchKey([nameAr, nameEn, description, `#${number}`, networkNames].join('\n'));
  // On one line, a search may run from one part into the next.
  return { fields, line: fields.replace(/\n+/g, ' ') };
});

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
      (!networkId || isListedIn(networkId, entry)) &&
      (!busyOnly || entry.busy) &&
      (!favorites || favorites.has(entry.room.number)) &&
      (!wanted || searchTexts(entry).line.includes(wanted)),
  );
}

/** The rooms of the whole directory that have the text in one of their parts. */
export function searchRooms(rooms: readonly ListedRoom[], search: string): readonly ListedRoom[] {
  const wanted = searchKey(search);
  return wanted ? rooms.filter((entry) => searchTexts(entry).fields.includes(wanted)) : rooms;
}

/** Featured rooms are listed together, not in their own networks. */
function isListedIn(networkId: string, { room, featured }: ListedRoom): boolean {
  return networkId === FEATURED_NETWORK ? featured : !featured && room.networkId === networkId;
}
