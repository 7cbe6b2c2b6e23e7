/*
 * Checks which rights are left when an account's rank is lowered, as the string that a request
 * would carry.
 */
import { expect, test } from 'vitest';
import { RIGHT_NAMES } from '../../../session/members/rights';
import { encodeRights, rightsAtLowerRank } from './admin';

const all = RIGHT_NAMES.map(() => true);

// Rank 1 can't have any rights, so there even unknown rights become fifteen zeros instead of "".
test.each([
  ['all rights', all, 2, '111111000000000'],
  ['all rights', all, 1, '000000000000000'],
  // "" leaves the rights as they are.
  ['unknown rights', null, 2, ''],
  ['unknown rights', null, 1, '000000000000000'],
] as const)(
  'an account with %s that gets a lower rank keeps only the rights allowed there (%j, rank %i)',
  (_, rights, rank, left) => {
    expect(encodeRights({ rights: rightsAtLowerRank({ rights }, rank) })).toBe(left);
  },
);
