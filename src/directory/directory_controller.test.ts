/*
 * Checks the directory controller from the HTTP replies up to the rooms it lists, on a fake
 * platform with its own network, storage and clock. Before each test, a new controller is created
 * and the shared model is emptied. The tests steer the service by replacing `networksReply` and
 * `roomsReply`, then call `open` or `refreshAll` and look at the rooms, the selected network and
 * the failure flag. Parsing is real, but runs without a worker.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../model/model';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';
import type { HttpReply } from '../platform/network';
import { setPlatform } from '../platform/platform';
import { DirectoryController } from './directory_controller';
import { parseDirectory } from './parse_directory';

/**
 * Id 1 is `FEATURED_NETWORK`. No room names it as its own network; it lists the featured rooms of
 * the others.
 */
const NETWORKS = [
  { id: 1, name_en: 'Featured' },
  { id: 2, name_en: 'Gulf' },
];
/**
 * Both rooms belong to network 2, but room 10 is featured because of its size, so it is listed
 * under network 1 only. With 7 members against 4, room 20 comes first whenever both are shown.
 */
const ROOMS = [
  { number: 10, network_id: 2, size: 150, count: 4 },
  { number: 20, network_id: 2, count: 7 },
];

let device: FakePlatform;
let rooms: DirectoryController;
/**
 * Functions rather than fixed replies, so that a test can change the answer between two fetches,
 * delay it, or act while a request is running.
 */
let networksReply: () => HttpReply | Promise<HttpReply>;
let roomsReply: () => HttpReply | Promise<HttpReply>;

// The fake platform must be installed before the controller does any work, because the controller
// and its helpers read the global `platform` at each use.
beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
  // The model is shared by all tests in this file, so rooms from the previous test would otherwise
  // still be listed.
  model.directory.update([], []);
  networksReply = () => reply(NETWORKS);
  roomsReply = () => reply({ data: ROOMS });
  // Looks up the reply function at the time of the request, which is why later assignments take
  // effect. Any URL that doesn't end with "/networks" counts as the request for rooms.
  device.network.onHttp = ({ url }) => (url.endsWith('/networks') ? networksReply() : roomsReply());
  // Replaces the worker by a direct call. As `read` is async, an exception from `parseDirectory`
  // becomes a rejected promise, just as with the real parser.
  rooms = new DirectoryController(() => ({
    read: async (texts) => parseDirectory(texts),
    close() {},
  }));
});

/**
 * The numbers in display order, as strings, because parsing turns the numeric 10 into "10".
 */
const shownNumbers = () => rooms.filteredRooms.map(({ room }) => room.number);

// Goes through the four ways in which the selection is determined: suggested at first, tapped by
// the user, kept without new networks, and dropped when its network disappears.
test('shows the featured rooms at first, and keeps the selected network after a refresh', async () => {
  await rooms.open();
  expect(shownNumbers()).toEqual(['10']);
  expect(rooms.discoveryStatus).toBe('home_discovery_featured');

  // Network 2 shows only room 20, since featured rooms are left out of their own network.
  rooms.selectNetwork('2');
  await rooms.refreshAll();
  expect(shownNumbers()).toEqual(['20']);
  expect(rooms.discoveryStatus).toBe('home_discovery_refreshed');

  // A failed request for networks counts as an empty text, so the fetch still succeeds and the
  // known networks stay. If they were replaced by an empty list, network 2 would vanish and both
  // rooms would be shown.
  networksReply = () => reply('', 502);
  await rooms.refreshAll();
  expect(shownNumbers()).toEqual(['20']);

  // Now the networks did load, and network 2 is gone. The tapped id no longer exists, so all
  // networks are shown; the suggested network 1 doesn't return, because it counts only until the
  // first tap.
  networksReply = () => reply(NETWORKS.slice(0, 1));
  await rooms.refreshAll();
  expect(shownNumbers()).toEqual(['20', '10']);
});

// Both rooms pass each of these filters: "gulf" is the name of their network, both have members,
// and both are stored as favorites. Differences in the result can therefore come only from the
// selected network.
test.each<[string, () => unknown]>([
  ['a search', () => rooms.setSearch('gulf')],
  ['the filter for busy rooms', () => rooms.toggleBusyOnly()],
  ['the filter for favorites', () => rooms.toggleFavoritesOnly()],
])('%s covers all networks, unless the user has selected one', async (_, applyFilter) => {
  await device.storage.area('favorites_store').write('fav_rooms', ['10', '20']);
  await rooms.open();
  applyFilter();
  // Without the filter, only room 10 of the suggested network 1 would be listed. An active filter
  // lifts that suggestion, so both rooms match and 2 - 2 = 0 are elsewhere.
  expect([shownNumbers(), rooms.matchesInOtherNetworks]).toEqual([['20', '10'], 0]);
  rooms.selectNetwork('2');
  // A tapped network does limit the filter: room 20 remains, and 2 - 1 = 1 match lies outside,
  // namely room 10.
  expect([shownNumbers(), rooms.matchesInOtherNetworks]).toEqual([['20'], 1]);
  // Selecting the selected network again clears the selection.
  rooms.selectNetwork('2');
  expect([shownNumbers(), rooms.matchesInOtherNetworks]).toEqual([['20', '10'], 0]);
});

// Type 2 makes the network special. Room 30 has no size and isn't featured, so no network is
// suggested and the rooms of all networks are listed.
test('lists rooms in special networks, too, with the name of their network', async () => {
  networksReply = () => reply([...NETWORKS, { id: 3, name_en: 'Radio', type: 2 }]);
  // A bare array, while the other tests wrap the rooms in `data`; the parser accepts both forms.
  roomsReply = () => reply([{ number: 30, network_id: 3 }]);
  await rooms.open();
  expect(rooms.filteredRooms.map(({ network }) => network?.nameEn)).toEqual(['Radio']);
});

// Leaves out room 10, the only featured one. Network 1 still exists, but without featured rooms it
// is neither suggested nor selectable, so that the page doesn't start with an empty list.
test('shows all rooms at first if none are featured', async () => {
  roomsReply = () => reply(ROOMS.slice(1));
  await rooms.open();
  expect(rooms.selectedNetworkId).toBe('');
  expect(rooms.discoveryStatus).toBe('home_discovery_ready');
});

// The selection is an id that a fetch never overwrites, not a position in the list.
test('a network selected during a refresh stays selected, even if the order of networks changes', async () => {
  await rooms.open();
  // Taps network 2 while the refresh is waiting for this very reply, then returns the networks in
  // reverse order behind a new one with id 9.
  networksReply = () => {
    rooms.selectNetwork('2');
    return reply([{ id: 9 }, ...NETWORKS.toReversed()]);
  };
  await rooms.refreshAll();
  expect(rooms.selectedNetworkId).toBe('2');
});

// The first two cases fail as requests. The others succeed with status 200 but contain no list of
// rooms, so it is `parseDirectory` that throws; `{ error: … }`, for instance, has no `data`.
test.each([
  ['a network error', () => Promise.reject(new Error('offline'))],
  ['an HTTP error', () => reply('', 503)],
  ['a login page', () => reply('<html>Welcome to our Wi-Fi</html>')],
  ['an error in JSON', () => reply({ error: 'maintenance' })],
  ['an empty body', () => reply('')],
])(
  'if a refresh results in %s, keeps the old rooms and reports the failure',
  async (_case, response) => {
    await rooms.open();
    roomsReply = response;
    await rooms.refreshAll();
    // The model is updated only after parsing has succeeded, so the two rooms of the first fetch
    // are still there.
    expect(model.directory.rooms).toHaveLength(2);
    expect(rooms.failed).toBe(true);
    expect(rooms.refreshing).toBe(false);

    // An empty list is a valid answer, unlike a missing one: it removes the rooms and clears the
    // failure.
    roomsReply = () => reply({ data: [] });
    await rooms.refreshAll();
    expect(model.directory.rooms).toHaveLength(0);
    expect(rooms.failed).toBe(false);
  },
);

// A fetch makes two requests, one for the networks and one for the rooms, so 2 requests mean one
// fetch and 4 mean two.
test('loads the directory only once for simultaneous requests, and not again while it is recent', async () => {
  // Both calls start before any reply arrives, so the second one joins the fetch of the first.
  await Promise.all([rooms.open(), rooms.refreshAll()]);
  await rooms.open();
  expect(device.network.requests).toHaveLength(2);
  // Exactly the maximum age of 20,000 ms, at which the directory already counts as outdated.
  await device.clock.advance(20_000);
  await rooms.open();
  expect(device.network.requests).toHaveLength(4);
});

// `toggleFavorite` has to wait for the stored favorites. If it began with the empty initial set,
// saving would overwrite 10 and 30 with just 20.
test("adding a favorite before the saved favorites have loaded doesn't delete them", async () => {
  const area = device.storage.area('favorites_store');
  // The 7 is a number, not a string, so loading skips it and the next save removes it from the
  // storage.
  await area.write('fav_rooms', ['10', 7, '30']);
  await rooms.toggleFavorite('20');
  await rooms.open();
  // The new favorite goes to the end, because a set keeps the order in which its entries were
  // added.
  expect(area.read('fav_rooms')).toEqual(['10', '30', '20']);
  rooms.toggleFavoritesOnly();
  // Sorted by members, not by the order of the favorites. Room 30 is a favorite but not in the
  // directory, so it isn't listed.
  expect(shownNumbers()).toEqual(['20', '10']);
  // Removing a favorite takes effect in the filtered list at once.
  await rooms.toggleFavorite('10');
  expect(shownNumbers()).toEqual(['20']);
});
