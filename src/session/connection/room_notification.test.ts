/*
 * Checks the text of the room notice and the calls that keep the room alive on the phone. The
 * tests change the shared model directly and read the calls recorded by one fake device.
 */
import { beforeEach, expect, test } from 'vitest';
import { translations } from '../../i18n/translations';
import { model } from '../../model/model';
import { DEFAULT_ROOM_SETTINGS } from '../../model/room_settings';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { usePlatform } from '../../platform/platform';
import { keepRoomAlive, roomNotice } from './room_notification';

const device = fakePlatform();

beforeEach(async () => {
  usePlatform(device);
  // The device is shared by all tests, so its recorded calls are emptied in place.
  device.keepAlive.calls.length = 0;
  await translations.use('en');
  model.resetRoom();
  model.room.number = '7';
});

// An empty place counts as no holder, and names that differ only in markup and case count as one
// speaker. The escapes are Unicode isolates, which keep a name's direction from affecting the text
// around it.
test.each([
  { holders: [{ nickname: 'Empty', empty: true }], body: 'Talk available' },
  {
    holders: [{ nickname: '<b>Nour</b>' }, { nickname: 'NOUR' }],
    body: 'Speaking now: \u2068Nour\u2069',
  },
  { holders: [{ nickname: 'Nour' }, { nickname: 'Sami' }], body: 'Shared talk' },
])('$body', ({ holders, body }) => {
  model.room.micHolders = holders;
  expect(roomNotice().body).toBe(body);
});

test('A room has its name in the user’s language, in the other one, or its number', async () => {
  await translations.use('fr');
  expect(roomNotice().roomName).toBe('Salon 7');
  model.room.settings = { ...DEFAULT_ROOM_SETTINGS, nameAr: 'القهوة' };
  expect(roomNotice().roomName).toBe('القهوة');
  // With both names set, French gets the English one.
  model.room.settings = { ...model.room.settings, nameEn: 'Coffee' };
  expect(roomNotice().roomName).toBe('Coffee');
});

test('The phone hears of every change, and of the end', () => {
  const end = keepRoomAlive();
  model.room.micHolders = [{ nickname: 'Nour' }];
  // Only the seconds differ, so the text stays the same and no further start is expected.
  model.room.micHolders = [{ nickname: 'Nour', seconds: 3 }];
  end();
  model.room.micHolders = [];
  expect(device.keepAlive.calls.map(({ method, args }) => [method, args.body])).toEqual([
    ['start', 'Talk available'],
    ['start', 'Speaking now: \u2068Nour\u2069'],
    ['stop', undefined],
  ]);
});

test('A device that shows no room is told of none', () => {
  device.keepAlive.showsRoom = false;
  const end = keepRoomAlive();
  model.room.micHolders = [{ nickname: 'Nour' }];
  end();
  // Restored before the check, since the setup before each test doesn't reset it.
  device.keepAlive.showsRoom = true;
  expect(device.keepAlive.calls).toEqual([]);
});
