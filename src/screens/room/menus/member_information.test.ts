/*
 * Checks how much of an IP address is shown, depending on the ranks of the reader and the member.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../../../model/model';
import { TestRoom } from '../../../session/testing';
import { shownAddress } from './member_information';

beforeEach(() => void new TestRoom());

// Rank 8 expects the middle parts masked and rank 9 the full address.
test.each([
  [8, '10.1.2.3', 5, '10.xxx.xxx.3'],
  [9, '10.1.2.3', 5, '10.1.2.3'],
  [10, '10.1.2.3', 10, 'Hidden'],
  [5, '2001:db8::1', 0, 'Hidden'],
  [9, '', 0, 'Hidden'],
])('rank %i reads %j of rank %i as %j', (ownRank, address, rank, shown) => {
  model.room.ownRank = ownRank;
  expect(shownAddress(address, rank)).toBe(shown);
});
