/*
 * Checks the notice built from the room model and the calls that reach a fake phone. The tests
 * share one device and one model, so both are put back before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { translations } from '../i18n/translations';
import { model } from '../model/model';
import { fakePlatform } from '../platform/fake/fake_platform';
import { usePlatform } from '../platform/platform';
import { keepRoomAlive, roomNotice } from './room_notification';

const device = fakePlatform();

beforeEach(async () => {
  usePlatform(device);
  device.keepAlive.calls.length = 0;
  await translations.use('en');
  model.resetRoom();
  model.room.RoomNo = '7';
});

// An empty holder is skipped, so Sami comes from `USERMICR`. Nour and NOUR count as one speaker,
// and the first spelling is shown.
test.each([
  { holders: [], speaker: 'X', body: 'Talk available' },
  { holders: [{ nickname: 'Empty', empty: true }], speaker: 'Sami', body: 'Speaking now: Sami' },
  { holders: [{ nickname: '<b>Nour</b>' }, { nickname: 'NOUR' }], body: 'Speaking now: Nour' },
  { holders: [{ nickname: 'Nour' }, { nickname: 'Sami' }], body: 'Shared talk' },
])('$body', ({ holders, speaker = '', body }) => {
  model.room.RoomMicHolders = holders;
  model.room.USERMICR = speaker;
  expect(roomNotice().body).toBe(body);
});

test('A room has its name in the user’s language, in the other one, or its number', async () => {
  await translations.use('fr');
  expect(roomNotice().roomName).toBe('Salon 7');
  model.room.Room_name_ar = 'القهوة';
  expect(roomNotice().roomName).toBe('القهوة');
  // With both names set, French takes the English one.
  model.room.Room_name_en = 'Coffee';
  expect(roomNotice().roomName).toBe('Coffee');
});

test('The phone hears of every change, and of the end', () => {
  const end = keepRoomAlive();
  model.room.RoomMicHolders = [{ nickname: 'Nour' }];
  // Only the seconds differ, which the notice doesn't contain, so no second "Speaking now" start
  // is expected.
  model.room.RoomMicHolders = [{ nickname: 'Nour', seconds: 3 }];
  end();
  // Changed after the end, so it must not start the service again.
  model.room.RoomMicHolders = [];
  expect(device.keepAlive.calls.map(({ method, args }) => [method, args.body])).toEqual([
    ['start', 'Talk available'],
    ['start', 'Speaking now: Nour'],
    ['stop', undefined],
  ]);
});
