/*
 * Checks which text and name the lock screen gets for the room in the model, and when it gets a
 * new version. Some tests read `lockScreenRoom()` directly. The others start `showOnLockScreen()`,
 * change the model and compare the versions that the fake device has recorded, in order.
 */
import { beforeEach, expect, test } from 'vitest';
import { translations } from '../../i18n/translations';
import { newMember } from '../../model/members';
import { model } from '../../model/model';
import { asNickname } from '../../model/nicknames';
import { DEFAULT_ROOM_SETTINGS } from '../../model/room_settings';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { lockScreenRoom, showOnLockScreen } from './lock_screen_display';

const device = fakePlatform();

beforeEach(async () => {
  setPlatform(device);
  // All tests share one device, so the list still holds what earlier tests showed.
  device.lockScreenControls.shown.length = 0;
  await translations.use('en');
  model.resetRoom();
  model.room.number = '7';
});

test.each([
  { holders: [{ nickname: 'Empty', empty: true }], body: 'Talk available' },
  {
    holders: [{ nickname: '<b>Nour</b>' }, { nickname: 'NOUR' }],
    body: 'Speaking now: \u2068Nour\u2069',
  },
  { holders: [{ nickname: 'Nour' }, { nickname: 'Sami' }], body: 'Shared talk' },
])('the lock screen shows "$body"', ({ holders, body }) => {
  // Holders whose nicknames differ only in markup and case, like the two in the second row, count
  // as one speaker. Nour and Sami are two, so the talk is shared.
  model.room.micHolders = holders;
  expect(lockScreenRoom().text).toBe(body);
});

test("shows the room's name, in the user's language if possible, or the room's number if it has no name", async () => {
  await translations.use('fr');
  expect(lockScreenRoom().name).toBe('Salon \u20687\u2069');
  model.room.settings = { ...DEFAULT_ROOM_SETTINGS, nameAr: 'القهوة' };
  expect(lockScreenRoom().name).toBe('القهوة');
  model.room.settings = { ...model.room.settings, nameEn: 'Coffee' };
  expect(lockScreenRoom().name).toBe('Coffee');
});

test("shows the speaker's name once they are in the member list, if the server sends only their id", async () => {
  const end = showOnLockScreen();
  model.room.micHolders = [{ nameId: 8 }];
  // The id alone gave no name, so the text was still 'Talk available' and nothing new was recorded
  // until now.
  model.room.members.add({ ...newMember(8), nickname: asNickname('Nour') });
  await device.clock.advance(60);
  end();
  expect(device.lockScreenControls.shown.map((room) => room?.text)).toEqual([
    'Talk available',
    'Speaking now: \u2068Nour\u2069',
    undefined,
  ]);
});

test('updates the lock screen only when its content changes, and clears it at the end of the stay', () => {
  const end = showOnLockScreen();
  model.room.micHolders = [{ nickname: 'Nour' }];
  // Only the seconds differ, so the computed room is structurally equal and isn't shown again.
  model.room.micHolders = [{ nickname: 'Nour', seconds: 3 }];
  end();
  model.room.micHolders = [];
  expect(device.lockScreenControls.shown.map((room) => room?.text)).toEqual([
    'Talk available',
    'Speaking now: \u2068Nour\u2069',
    undefined,
  ]);
});
