/*
 * Checks how an authority object becomes the user's rank and rights in the shared model, and what
 * the permission checks then read from there. The model outlives each test, so the room is reset
 * and the user's name and id are set again before every one.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../model/model';
import {
  applyAuthorityToSelf,
  canBypassRoomWarningPolicy,
  canSendRoomAnnouncement,
  isLocalMember,
} from './self';

beforeEach(() => {
  model.resetRoom();
  model.MyNickname = 'Nour';
  model.MyNameId = '5';
});

// Characters other than 0 and 1 are dropped first: '0x1-0' becomes 010, and the source 'master'
// fills the other 13 places with 1. Twenty digits are cut to 16. Rank 2 without rights leaves the
// old ones.
test.each([
  [{ rank: 10 }, '10', '1111111111111111'],
  [{ rank: 3, sla7yat: '1010' }, '3', '1010000000000000'],
  [{ rank: 3, source: 'master', sla7yat: '0x1-0' }, '3', '0101111111111111'],
  [{ type: '7', sla7yat: '01'.repeat(10) }, '7', '0101010101010101'],
  [{ rank: 2 }, '2', 'as before'],
  [{}, '', 'as before'],
])('the authority %j gives the rank %j and the rights %s', (authority, rank, rights) => {
  model.room.MySla7yat = 'as before';
  applyAuthorityToSelf(authority);
  expect([model.room.MyRank, model.room.MySla7yat]).toEqual([rank, rights]);
});

// The right to announce is at index 5, so '000010' misses it by one place.
test.each([
  [{ rank: 3, sla7yat: '000010' }, false, false],
  [{ rank: 3, sla7yat: '000001' }, true, false],
  [{ rank: 8, source: 'Color_Server' }, true, true],
  [{ rank: 9, source: 'owner' }, true, false],
])('with %j announcing is %s and skipping warnings %s', (authority, announces, bypasses) => {
  applyAuthorityToSelf(authority);
  expect([canSendRoomAnnouncement(), canBypassRoomWarningPolicy()]).toEqual([announces, bypasses]);
});

test('what one room allows counts for nothing in the next', () => {
  applyAuthorityToSelf({ rank: 10 });
  model.resetRoom();
  expect(canSendRoomAnnouncement()).toBe(false);
});

test('a nickname makes somebody the user only until the own id is known', () => {
  expect(isLocalMember(6, 'NOUR')).toBe(false);
  model.MyNameId = '0';
  expect(isLocalMember(6, ' NOUR ')).toBe(true);
});
