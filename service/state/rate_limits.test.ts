/*
 * Checks how many requests names can make, alone or as a crowd from one address, on a simulated
 * clock. The helpers turn refusals into false or a count. An allowed request also uses up part of
 * the limit, so the order of calls within a test matters. A guest's first request of any kind
 * records the arrival, which decides whether the name shares a limit with a crowd.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FIRST_GUEST_ID } from './names';
import { RateLimits } from './rate_limits';

type Kind = Parameters<RateLimits['require']>[1];

const MINUTE_MS = 60_000;
const ADDRESS = '198.51.100.9';
let rateLimits: RateLimits;

beforeEach(() => {
  vi.useFakeTimers();
  rateLimits = new RateLimits();
});
afterEach(() => vi.useRealTimers());

const guests = (count: number, first = 0) =>
  Array.from({ length: count }, (_, index) => FIRST_GUEST_ID + first + index);

function isAllowed(kind: Kind, nameId: number, address = ADDRESS): boolean {
  try {
    rateLimits.require({ nameId, origin: { address } }, kind);
    return true;
  } catch {
    return false;
  }
}

/** Sends a hundred requests, and returns how many are allowed. */
const flood = (kind: Kind, nameId: number, address?: string) =>
  Array.from({ length: 100 }, () => isAllowed(kind, nameId, address)).filter(Boolean).length;

test('each name has its own rate limit, which is halved for new guests', () => {
  const [first, second] = guests(2) as [number, number];
  expect([first, second, 105].map((nameId) => flood('line', nameId))).toEqual([10, 10, 20]);
  vi.advanceTimersByTime(11 * MINUTE_MS);
  expect([first, second, 105].map((nameId) => flood('line', nameId))).toEqual([20, 20, 20]);
});

// The first four names keep limits of their own, and the other 96 share the limit of four people.
// For lines, that makes 4 * 10 + 80 = 120 at first and, once the names are no longer new, 4 * 20 +
// 80 = 160.
test.each<[Kind, number]>([
  ['line', 200],
  ['entry', 200],
  ['firstPrivateMessage', 100],
  ['knock', 100],
  ['mail', 40],
])(
  'a hundred new names from one address share a rate limit (type of request: %s)',
  (what, most) => {
    const names = guests(100);
    const floodAll = () => names.reduce((sum, nameId) => sum + flood(what, nameId), 0);
    expect(floodAll()).toBeLessThan(most);
    expect(flood(what, names.at(-1)!)).toBe(0);
    // The shared limit still applies if the names are used again later.
    vi.advanceTimersByTime(60 * MINUTE_MS);
    expect(floodAll()).toBeLessThan(most);
  },
);

test("a crowd of new names doesn't block earlier guests, registered names or other addresses", () => {
  const [neighbour] = guests(1, 1000) as [number];
  // Makes the neighbour arrive before the crowd. Otherwise this name would join the crowd, whose
  // shared limit is used up below.
  isAllowed('entry', neighbour);
  for (const nameId of guests(100)) flood('line', nameId);
  expect([flood('line', neighbour), flood('line', 105)]).toEqual([10, 20]);
  expect(flood('line', FIRST_GUEST_ID + 2000, '203.0.113.7')).toBe(10);
});

test('a hundred members who reconnect at once can all write, even if half of them share an address', () => {
  const room = guests(100);
  const addressOf = (nameId: number) => (nameId % 2 ? ADDRESS : `203.0.113.${nameId % 200}`);
  const refused = room.filter((nameId) => !isAllowed('entry', nameId, addressOf(nameId)));
  // Twenty minutes include the moment, after ten, when the names stop being new and move to
  // another shared limit.
  for (let second = 0; second < 20 * 60; second += 1) {
    const writing = room.filter((nameId) => nameId % 15 === second % 15);
    refused.push(...writing.filter((nameId) => !isAllowed('line', nameId, addressOf(nameId))));
    vi.advanceTimersByTime(1000);
  }
  expect(refused).toEqual([]);
});
