/*
 * Checks `daysLeft` from a fixed late evening, 28 March 2026 at 23:30, so that a time of day that
 * slipped into the count would show.
 */
import { expect, test } from 'vitest';
import { daysLeft } from './days_left';

const TODAY = new Date(2026, 2, 28, 23, 30);

// A day that doesn't exist rolls over: 31 February 2026 becomes 3 March, which is 25 days before
// the 28th.
test.each([
  ['29/03/26', 1],
  ['28-3-2026', 0],
  ['2026-03-27', -1],
  ['2026/04/12 00:00:00', 15],
  ['2026-03-30T10:00', 2],
  ['31/02/2026', -25],
  ['5/May/2026', null],
  ['soon', null],
])('to %s it is %j days', (date, days) => {
  expect(daysLeft(date, TODAY)).toBe(days);
});
