/*
 * Converts the two response bodies into typed networks and rooms. Each text is parsed and
 * unwrapped by `parseData`, its entries are mapped one by one, and `uniqueByKey` then removes
 * those that can't be addressed. The service's fields vary in name and type, so values are read
 * leniently, with several keys per field and a default for missing ones. Only a missing list of
 * rooms is an error; a missing list of networks just yields an empty one.
 */
import type { DirectoryRoom, Network, RoomLock } from '../model/directory';
import { parseServerJson } from '../remote/json';
import {
  integerOf,
  isJsonObject,
  type JsonObject,
  listOf,
  pickText,
  textOf,
} from '../text/lenient_json';
import { decodeLabel, decodeRoomLabel } from '../text/room_label';

/** The response bodies for the networks and the rooms. */
export interface DirectoryResponses {
  /**
   * May be "", which is what a failed request for the networks leaves here; the result then has no
   * networks.
   */
  readonly networks: string;
  /**
   * Must contain a list, either bare or under `data`; otherwise parsing throws.
   */
  readonly rooms: string;
}

/**
 * Consists of plain objects, so that a worker can post it to the page.
 */
export interface ParsedDirectory {
  /**
   * Ids are unique and not empty. An empty list can also mean that the networks failed to load, so
   * the controller then keeps those it knows.
   */
  readonly networks: readonly Network[];
  /**
   * Numbers are unique and not empty. The rooms are in the order of the response; sorting happens
   * in `listRooms`.
   */
  readonly rooms: readonly DirectoryRoom[];
}

/**
 * Throws if the response contains no list of rooms, for example if it is the login page of a public
 * Wi-Fi network.
 */
export function parseDirectory({ networks, rooms }: DirectoryResponses): ParsedDirectory {
  const roomList = parseData(rooms);
  // Invalid JSON gives undefined and `{"error":"maintenance"}` has no `data`, so both end here. An
  // empty array passes, since a directory without rooms is a valid answer.
  if (!Array.isArray(roomList)) throw new Error('The response contains no list of rooms');
  return {
    networks: uniqueByKey(
      listOf(parseData(networks)).filter(isJsonObject).map(readNetwork),
      (network) => network.id,
    ),
    rooms: uniqueByKey(roomList.filter(isJsonObject).map(readRoom), (room) => room.number),
  };
}

/** Returns undefined for invalid JSON. */
function parseData(text: string): unknown {
  try {
    const response = parseServerJson(text);
    // Accepts both `{"data":[…]}` and a bare `[…]`. An object without `data` yields undefined, the
    // same as invalid JSON.
    return isJsonObject(response) ? response.data : response;
  } catch {
    // Leaves the decision to the caller: for networks this means an empty list, for rooms an
    // exception.
    return undefined;
  }
}

/**
 * Where several keys are given, the first one with a usable text wins. An id that is missing
 * becomes "", and `uniqueByKey` later drops the network. A network is special if its type is
 * anything but missing, empty or 0, so `type: 2` makes it special, whether sent as a number or as
 * a string.
 */
function readNetwork(data: JsonObject): Network {
  return {
    id: textOf(data.id),
    nameAr: decodeLabel(pickText(data, 'name_ar', 'nameAr')),
    nameEn: decodeLabel(pickText(data, 'name_en', 'nameEn')),
    memberCount: integerOf(pickText(data, 'user_count', 'userno')),
    roomCount: integerOf(pickText(data, 'room_count', 'roomno')),
    imagePath: pickText(data, 'image', 'icon'),
    isSpecial: !['', '0'].includes(textOf(data.type)),
  };
}

/**
 * Keyed by text, because `prc` may be a number or a string: 2 and "2" both give "door". Any value
 * that isn't listed here, or none at all, means "open".
 */
const LOCKS: ReadonlyMap<string, RoomLock> = new Map([
  ['1', 'closed'],
  ['2', 'door'],
]);

/**
 * The order of the keys is their priority. For `{ title: 'Tea' }`, both names and the description
 * become "Tea". Counts that aren't numeric don't reject the room, and a room without any color
 * gets a neutral gray.
 */
function readRoom(data: JsonObject): DirectoryRoom {
  // Kept in a variable because it is also the last resort for the description: a room with only
  // `name_ar` shows that name there, while its English name stays empty.
  const arabicName = decodeRoomLabel(pickText(data, 'name_ar', 'title'));
  return {
    audioPort: pickText(data, 'portroom', 'prt2room'),
    nameAr: arabicName,
    nameEn: decodeRoomLabel(pickText(data, 'name_en', 'title')),
    memberCount: integerOf(data.count),
    number: textOf(data.number),
    capacity: integerOf(data.size),
    networkId: pickText(data, 'network_id', 'netid'),
    description:
      decodeRoomLabel(pickText(data, 'disable_user1', 'room_message', 'title')) || arabicName,
    imagePath: pickText(data, 'url_setting', 'img', 'image'),
    lock: LOCKS.get(textOf(data.prc)) ?? 'open',
    color: pickText(data, 'style_mob', 'style_room', 'color_1', 'style') || '#808080',
  };
}

/** Drops duplicates, and entries without a key, because users could neither select nor enter them. */
function uniqueByKey<Entry>(
  entries: readonly Entry[],
  keyOf: (entry: Entry) => string,
): readonly Entry[] {
  // A map keeps the order of insertion, so the entries stay in the order of the response.
  const byKey = new Map<string, Entry>();
  for (const entry of entries) {
    const key = keyOf(entry);
    // The first entry with a key wins; a later duplicate is ignored even if it has more fields.
    // The check for an empty key also covers entries whose id or number was missing.
    if (key && !byKey.has(key)) byKey.set(key, entry);
  }
  return [...byKey.values()];
}
