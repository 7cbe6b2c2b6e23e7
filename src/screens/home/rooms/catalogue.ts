import type { NetworkRow, RoomRow } from '../../../model/directory';
import { decodeEntities } from '../../../text/html_pieces';
import { type Data, isMap, textOf } from '../../../text/lenient';

/** The bodies of the servers' two answers. */
export interface CatalogueTexts {
  readonly networks: string;
  readonly rooms: string;
}

export interface Catalogue {
  readonly networks: readonly NetworkRow[];
  readonly rooms: readonly RoomRow[];
}

/** Reads the servers' answers. Throws when one is no list, such as the login page of a public Wi-Fi. */
export function readCatalogue({ networks, rooms }: CatalogueTexts): Catalogue {
  return {
    networks: distinct(readList(networks).map(readNetwork), (network) => network.Web_id),
    rooms: distinct(readList(rooms).map(readRoom), (room) => room.All_number),
  };
}

function readList(text: string): readonly Data[] {
  const answer: unknown = JSON.parse(text);
  const list = isMap(answer) ? answer.data : answer;
  if (!Array.isArray(list)) throw new Error('The answer is no directory');
  return list.filter(isMap);
}

function readNetwork(data: Data): NetworkRow {
  return {
    Web_id: textOf(data.id),
    Web_name_ar: readLabel(firstText(data, 'name_ar', 'nameAr')),
    Web_name_en: readLabel(firstText(data, 'name_en', 'nameEn')),
    Web_user_no: firstText(data, 'user_count', 'userno') || '0',
    Web_room_no: firstText(data, 'room_count', 'roomno') || '0',
    Web_image: firstText(data, 'image', 'icon'),
    Web_type: textOf(data.type) || '0',
  };
}

function readRoom(data: Data): RoomRow {
  const arabicName = readRoomLabel(firstText(data, 'name_ar', 'title'));
  return {
    All_port: firstText(data, 'portroom', 'prt2room'),
    All_namear: arabicName,
    All_nameen: readRoomLabel(firstText(data, 'name_en', 'title')),
    All_count: textOf(data.count) || '0',
    All_number: textOf(data.number),
    All_size: textOf(data.size),
    All_netid: firstText(data, 'network_id', 'netid'),
    All_desc:
      readRoomLabel(firstText(data, 'disable_user1', 'room_message', 'title')) || arabicName,
    All_image: firstText(data, 'url_setting', 'img', 'image'),
    All_lock: textOf(data.prc) || '0',
    All_style: firstText(data, 'style_mob', 'style_room', 'color_1', 'style') || '#808080',
  };
}

function firstText(data: Data, ...keys: readonly string[]): string {
  return keys.map((key) => textOf(data[key])).find(Boolean) ?? '';
}

/** Rooms' texts are stored encoded twice. */
function readRoomLabel(text: string): string {
  return readLabel(readLabel(text));
}

/** Older clients stored texts as parts of addresses, with HTML inside. */
function readLabel(text: string): string {
  return decodeEntities(decodeAddressPart(text)).trim();
}

function decodeAddressPart(text: string): string {
  try {
    return decodeURIComponent(text.replaceAll('+', ' '));
  } catch {
    return text;
  }
}

/** A row without its key could be neither chosen nor entered, and a second one is the same again. */
function distinct<Row>(rows: readonly Row[], keyOf: (row: Row) => string): readonly Row[] {
  const byKey = new Map<string, Row>();
  for (const row of rows) {
    const key = keyOf(row);
    if (key && !byKey.has(key)) byKey.set(key, row);
  }
  return [...byKey.values()];
}
