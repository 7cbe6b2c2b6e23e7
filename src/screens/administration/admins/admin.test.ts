import { expect, test } from 'vitest';
import { RIGHT_NAMES } from '../../../session/members/rights';
import { rightsLeft, rightsText } from './admin';

const all = RIGHT_NAMES.map(() => true);

test.each([
  ['all', all, 2, '111111000000000'],
  ['all', all, 1, '000000000000000'],
  // "" leaves them as they are.
  ['what was never told', null, 2, ''],
  ['what was never told', null, 1, '000000000000000'],
] as const)(
  'of %s, whoever is lowered keeps what the new rank can have: %j %i',
  (_, rights, rank, left) => {
    expect(rightsText({ rights: rightsLeft({ rights }, rank) })).toBe(left);
  },
);
