/*
 * Checks how server dates are parsed and displayed. Each parsing row holds a text and its results
 * without and with `endOfDay`, null meaning no date. The display test sets the time zone itself,
 * because its expected texts depend on it.
 */
import { expect, test, vi } from 'vitest';
import { formatServerTime, parseServerDate } from './server_date';

/**
 * Takes months from 1, as the texts do, while `Date` counts them from 0.
 */
const local = (...parts: [number, number, number, number?, number?, number?]) =>
  new Date(parts[0], parts[1] - 1, parts[2], parts[3] ?? 0, parts[4] ?? 0, parts[5] ?? 0);

// 31/2/2024 passes the range check, and `Date` rolls it over to 2 March. Both 1969 dates fail the
// year check, but 1969-12-31 is then read as ISO, where `endOfDay` has no effect.
test.each([
  ['5/3/2024', local(2024, 3, 5), local(2024, 3, 5, 23, 59, 59)],
  [' 5/3/2024  10:30 ', local(2024, 3, 5, 10, 30), local(2024, 3, 5, 10, 30, 59)],
  ['2024-3-5T10:30', local(2024, 3, 5, 10, 30), local(2024, 3, 5, 10, 30, 59)],
  ['31/2/2024', local(2024, 3, 2), local(2024, 3, 2, 23, 59, 59)],
  ['1969-12-31', local(1969, 12, 31), local(1969, 12, 31)],
  ['2024-03-05T10:30:00Z', new Date(1709634600000), new Date(1709634600000)],
  ['2024-03-05 10:30:00.5+02:00', new Date(1709627400500), new Date(1709627400500)],
  ['2024-03-05 10:30:00+00', new Date(1709634600000), new Date(1709634600000)],
  ['2024-03-05 10:30:00.5-0230', new Date(1709643600500), new Date(1709643600500)],
  ['2024/3/5', local(2024, 3, 5), local(2024, 3, 5, 23, 59, 59)],
  ['5-3-24', local(2024, 3, 5), local(2024, 3, 5, 23, 59, 59)],
  ['0000-00-00 00:00:00', null, null],
  ['31/12/1969', null, null],
  ['5/13/2024', null, null],
  ['12 March 2024', null, null],
  ['  ', null, null],
])('parses the date %j', (text, date, endOfDay) => {
  expect(parseServerDate(text)).toEqual(date);
  expect(parseServerDate(text, { endOfDay: true })).toEqual(endOfDay);
});

test.each([
  ['2024-03-05T23:30:00.000Z', '2024-03-06 02:30'],
  ['2024-03-05 23:30:00+00', '2024-03-06 02:30'],
  ['2024-03-05 10:30 +05:00', '2024-03-05 08:30'],
  ['2024-03-05 23:30:00', '2024-03-05 23:30:00'],
  ['2024-03-05', '2024-03-05'],
  ['5/3/2024 10:30', '5/3/2024 10:30'],
  ['an hour ago', 'an hour ago'],
  ['2024-13-05T23:30Z', '2024-13-05T23:30Z'],
  ['', ''],
])('shows the date %j as %j to a user in Riyadh', (written, shown) => {
  // Riyadh is three hours ahead of UTC, so 23:30Z becomes 02:30 on the next day.
  vi.stubEnv('TZ', 'Asia/Riyadh');
  expect(formatServerTime(written)).toBe(shown);
  vi.unstubAllEnvs();
});
