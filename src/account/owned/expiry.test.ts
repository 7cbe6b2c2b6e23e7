/*
 * Checks `ageText` against a clock fixed at 06:05, with one row for each kind of text it can
 * return.
 */
import { expect, test, vi } from 'vitest';
import { en } from '../../i18n/en';
import { tr } from '../../i18n/translations';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { parseServerDate } from '../../text/server_date';
import { ageText } from './expiry';

// One second past midnight still counts as a time, giving 6 hours; the bare date reads as midnight
// and gives no hours.
test.each([
  ['2026-03-28 06:05:00', en.owned_now],
  ['2026-03-28 06:01:30', tr('owned_minutes_ago', { count: 3 })],
  ['2026-03-28 00:00:01', tr('owned_hours_ago', { count: 6 })],
  ['2026-03-28', en.owned_new],
  ['2026-03-27', tr('owned_days_ago', { count: 1 })],
])('on 2026-03-28 at 06:05, the age of an item created on %s is shown as "%s"', (begin, text) => {
  const device = fakePlatform();
  vi.spyOn(device.clock, 'now').mockReturnValue(new Date(2026, 2, 28, 6, 5).getTime());
  setPlatform(device);
  expect(ageText(parseServerDate(begin)!)).toBe(text);
});
