/*
 * Checks the age texts against a clock fixed at 06:05 on 28 March 2026.
 */
import { expect, test, vi } from 'vitest';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { usePlatform } from '../../platform/platform';
import { parseServerDate } from '../../text/server_date';
import { ageText } from './term';

// Ages round down: 3.5 minutes give 3. A date without a time is counted in days, so it gives
// "Today", not "6 h ago".
test.each([
  ['2026-03-28 06:05:00', 'Now'],
  ['2026-03-28 06:01:30', '3 min ago'],
  ['2026-03-28 00:00:01', '6 h ago'],
  ['2026-03-28', 'Today'],
  ['2026-03-27', '1 day ago'],
])('what began at %s is called "%s" old', (begin, text) => {
  const device = fakePlatform();
  vi.spyOn(device.clock, 'now').mockReturnValue(new Date(2026, 2, 28, 6, 5).getTime());
  usePlatform(device);
  expect(ageText(parseServerDate(begin)!)).toBe(text);
});
