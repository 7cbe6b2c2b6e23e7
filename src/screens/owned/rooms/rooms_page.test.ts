import { beforeEach, expect, test } from 'vitest';
import { type FakePlatform, fakePlatform } from '../../../platform/fake/fake_platform';
import { usePlatform } from '../../../platform/platform';
import { RoomsPage } from './rooms_page';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  usePlatform(device);
});

const preferences = () => device.boxes.box('kestro_profile_center');

async function openPage(): Promise<RoomsPage> {
  const page = new RoomsPage();
  await page.list.open();
  return page;
}

test('the next opening shows the rooms as the user left them', async () => {
  const page = await openPage();
  await page.sort('az');
  await page.toggleGrid();
  expect(await openPage()).toMatchObject({ order: 'az', isGrid: true });
});

test.each([
  { kept: [2, true], shown: { order: 'members', isGrid: true } },
  { kept: [5, 'true'], shown: { order: 'newest', isGrid: false } },
  { kept: ['1', 1], shown: { order: 'newest', isGrid: false } },
])('kept preferences $kept show $shown', async ({ kept: [order, isGrid], shown }) => {
  await preferences().write('kestro_my_rooms_sort', order!);
  await preferences().write('kestro_my_rooms_grid', isGrid!);
  expect(await openPage()).toMatchObject(shown);
});
