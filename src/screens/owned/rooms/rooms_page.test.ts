/*
 * Checks `RoomsPage` together with the account, directory and storage code beneath it, with a fake
 * platform in place of the real one. Each test sets what the storage or the network returns, opens
 * a page through `openPage`, and compares the page's public state. The directory model and the
 * controller are shared objects, so a test that depends on them fills them itself before it opens
 * a page.
 */
import { beforeEach, expect, test } from 'vitest';
import { account } from '../../../account/account';
import { roomTitle } from '../../../account/owned/own_rooms';
import { DirectoryController } from '../../../directory/directory_controller';
import { parseDirectory } from '../../../directory/parse_directory';
import { model } from '../../../model/model';
import { type FakePlatform, fakePlatform } from '../../../platform/fake/fake_platform';
import { reply } from '../../../platform/fake/network';
import { setPlatform } from '../../../platform/platform';
import { stripIsolateMarks } from '../../../text/bidi';
import { RoomsPage } from './rooms_page';

/**
 * Replaced before each test, so stored preferences and network handlers don't carry over from one
 * test to the next.
 */
let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
});

const preferences = () => device.storage.area('kestro_profile_center');

/**
 * The constructor starts reading the preferences without awaiting them, so the tests count on that
 * read being finished once the list has opened.
 */
async function openPage(): Promise<RoomsPage> {
  const page = new RoomsPage();
  await page.list.open();
  return page;
}

test('the sort order and layout are restored when the page is reopened', async () => {
  const page = await openPage();
  await page.sort('az');
  await page.toggleGrid();
  expect(await openPage()).toMatchObject({ order: 'az', isGrid: true });
});

// The order is stored as an index: 2 gives `members`, while 5 is past the end and the text '1'
// isn't a number, so both leave `newest`. The grid needs the boolean `true`; neither 'true' nor 1
// will do.
test.each([
  { stored: [2, true], expected: { order: 'members', isGrid: true } },
  { stored: [5, 'true'], expected: { order: 'newest', isGrid: false } },
  { stored: ['1', 1], expected: { order: 'newest', isGrid: false } },
])(
  'parses the stored preferences $stored as $expected',
  async ({ stored: [order, isGrid], expected }) => {
    await preferences().write('kestro_my_rooms_sort', order!);
    await preferences().write('kestro_my_rooms_grid', isGrid!);
    expect(await openPage()).toMatchObject(expected);
  },
);

test.each([
  [{ title: 'Ours', name_en: 'House' }, 'Ours'],
  [{ title: 'null', name_ar: 'بيتنا' }, 'بيتنا'],
  [{}, 'مقهى'],
  [{ number: 99 }, 'Room 99'],
])('a room with the fields %j is titled "%s"', async (row, title) => {
  // Room 10 is in the directory under its Arabic name, which the third case falls back to because
  // its own row has no title. The last case changes the number to 99, which the directory lacks,
  // so only the number is left to build a title from.
  const listed = { number: 10, name_ar: 'مقهى' };
  const catalogue = parseDirectory({ networks: '[]', rooms: JSON.stringify([listed]) });
  model.directory.update(catalogue.networks, catalogue.rooms);
  device.network.onHttp = () => reply({ ok: true, data: [{ id: 5, number: 10, ...row }] });
  const page = await openPage();
  await page.list.refresh();
  expect(stripIsolateMarks(roomTitle(page.visibleRooms[0]!))).toBe(title);
});

// The rows get the numbers 0, 1 and 2. Room 1 has no date and comes first, followed by February
// (2) and January (0).
test('a room without a date counts as the newest when sorting', async () => {
  const rows = [{ date_begin: '2026-01-01' }, {}, { date_begin: '2026-02-01' }];
  const data = rows.map((row, index) => ({ id: index, number: index, ...row }));
  device.network.onHttp = () => reply({ ok: true, data });
  const page = await openPage();
  expect(page.visibleRooms.map(({ number }) => number)).toEqual(['1', '2', '0']);
});

test("shows the user's favorite rooms until the server has sent the account's own rooms", async () => {
  const catalogue = parseDirectory({
    networks: '[]',
    rooms: JSON.stringify([{ number: 10 }, { number: 20 }]),
  });
  model.directory.update(catalogue.networks, catalogue.rooms);
  // Room 30 isn't in the directory, so it is dropped. The other two keep the order of this set,
  // not that of the directory.
  DirectoryController.current.favorites = new Set(['20', '30', '10']);
  device.network.onHttp = () => reply({ ok: false });
  const page = await openPage();
  expect(page.visibleRooms.map(({ number }) => number)).toEqual(['20', '10']);
  device.network.onHttp = () => reply({ ok: true, data: [{ id: 5, number: 50 }] });
  await page.list.refresh();
  // A failure after a successful load must not bring the favorites back: the owned room 50 stays.
  device.network.onHttp = () => reply({ ok: false });
  await page.list.refresh();
  expect(page.visibleRooms).toMatchObject([{ number: '50', isOwned: true }]);
});

test('the orders are refreshed with the rooms, and show whether the first room is still being set up', async () => {
  // The handler reads this variable at each request, so assigning a new object later changes the
  // next reply. The list of rooms stays empty throughout, which is the case in which the page also
  // refreshes the orders.
  let data: object = { id: 5, items: [{ serviceKind: 'room', status: 'PENDING_PROVISION' }] };
  device.network.onHttp = ({ url }) =>
    reply({ ok: true, data: url.endsWith('/rooms') ? [] : data });
  await account.signIn('T');
  const page = await openPage();
  expect(page).toMatchObject({ visibleRooms: [], hasPendingOrder: true });
  data = { id: 5, items: [{ serviceKind: 'room', status: 'CANCELLED' }] };
  await page.list.refresh();
  expect(page.hasPendingOrder).toBe(false);
});
