import { expect, test } from 'vitest';
import { tierBadge } from './tier_badge';

test.each([
  [5, 'tpr3'],
  [3, 'tpr5'],
  [8, undefined],
  [0, undefined],
])('tier %i has the badge %s', (code, badge) => {
  expect(tierBadge(code)).toBe(badge);
});
