/*
 * Checks that badge numbers follow the table, not the tier, and that 0 and 8 have none.
 */
import { expect, test } from 'vitest';
import { tierBadge } from './tier_badge';

test.each([
  [5, 'tpr3'],
  [3, 'tpr5'],
  [8, undefined],
  [0, undefined],
])('accounts of tier %i have the badge image %s', (code, badge) => {
  expect(tierBadge(code)).toBe(badge);
});
