/*
 * Checks the order, the filters and the two kinds of search on one small directory of five rooms.
 * The rooms go through the real parser and `listRooms` once, and every case selects from that same
 * list. Expected results are written as room numbers in display order, so each case checks the
 * sorting as well.
 */
import { expect, test } from 'vitest';
import { parseDirectory } from './parse_directory';
import { filterRooms, listRooms, type RoomFilters, searchRooms } from './room_list';

/**
 * Room 50 leads with 90 members. Rooms 10 and 20 have 3 each, and 20 comes first because its size
 * makes it featured. The count "many" isn't a number and becomes 0, so room 40 ties with room 30
 * and stays behind it, as in the response. Network 99 doesn't exist, which leaves room 40 without
 * a network but still listed.
 */
const { networks, rooms } = parseDirectory({
  networks: JSON.stringify([
    { id: 1, name_en: 'Featured' },
    { id: 2, name_ar: 'الخليج', name_en: 'Gulf' },
    { id: 3, name_en: 'Nile' },
  ]),
  rooms: JSON.stringify([
    { number: 10, network_id: 2, name_ar: 'قهوة', name_en: 'Coffee', count: 3 },
    { number: 20, network_id: 2, name_en: 'Majlis', count: 3, size: 150 },
    { number: 30, network_id: 3, name_en: 'Empty', count: 0 },
    { number: 40, network_id: 99, name_en: 'Far away', count: 'many' },
    { number: 50, network_id: 3, name_en: 'Full', count: 90 },
  ]),
});
const listed = listRooms(rooms, networks);
/**
 * One string per result, such as "50 20 10", which keeps the tables short and failures easy to
 * read.
 */
const numbersOf = (found: typeof listed) => found.map(({ room }) => room.number).join(' ');

// Favorites appear in display order, not in that of the set, and 77 is ignored because no such
// room exists. Filtering joins a room's fields with spaces, so "قهوة coffee" can span the Arabic
// and the English name. In the last case, room 50 matches "e" only through its network's name,
// "Nile"; room 30 matches too, but has no members.
test.each<[string, Partial<RoomFilters>, string]>([
  ['all rooms without a filter', {}, '50 20 10 30 40'],
  ['the featured rooms', { networkId: '1' }, '20'],
  ['a network without its featured rooms', { networkId: '2' }, '10'],
  ['busy rooms', { busyOnly: true }, '50 20 10'],
  ['favorites', { favorites: new Set(['30', '10', '77']) }, '10 30'],
  ['a room by its displayed number', { search: '#20' }, '20'],
  ['the rooms of a network by its name', { search: ' GULF ' }, '20 10'],
  ['a room by text that spans two of its names', { search: 'قهوة coffee' }, '10'],
  ['the rooms that match all filters', { networkId: '3', busyOnly: true, search: 'e' }, '50'],
])('the filtered directory lists %s', (_case, filters, expected) => {
  // Values that filter nothing; each case overrides only those it is about.
  const all = { networkId: '', busyOnly: false, favorites: null, search: '' };
  expect(numbersOf(filterRooms(listed, { ...all, ...filters }))).toBe(expected);
});

// Unlike `filterRooms`, this search keeps the fields apart, so the last text, which spans two
// names, finds nothing. The search ignores case, treats the spellings قهوه and قهوة as equal, and
// reads Arabic digits like Latin ones, so ٤٠ finds room 40. An empty search returns the whole
// list.
test.each([
  ['', '50 20 10 30 40'],
  ['COFF', '10'],
  ['قهوه', '10'],
  ['٤٠', '40'],
  ['40', '40'],
  ['قهوة coffee', ''],
])('the search "%s" finds the right rooms in the whole directory', (search, expected) => {
  expect(numbersOf(searchRooms(listed, search))).toBe(expected);
});
