/*
 * Fills a `Limits` object until it refuses, to check how places are shared between client networks
 * and freed again.
 */
import { expect, test } from 'vitest';
import { Limits } from './limits';

/** Takes places for an address until there are none left for it, and returns their number. */
function acquireAll(limits: Limits, address: string): number {
  let count = 0;
  while (limits.acquire(address)) count++;
  return count;
}

// With 100 places, the first client stops at 50, since a 51st would exceed the 50 still free.
// Another network then gets 25 of the remaining 50, but an address in the same network gets none.
test.each([
  ['2001:db8:1::1', '2001:db8:1:fff::2', 0],
  ['2001:db8:1::1', '2001:db8:2::1', 25],
  ['::ffff:192.0.2.1', '192.0.2.1', 0],
  ['::ffff:192.0.2.1', '::ffff:192.0.2.2', 25],
])(
  'after the client %s has reached its limit, the client %s can still open %i connections',
  (first, second, count) => {
    const limits = new Limits(100);
    expect(acquireAll(limits, first)).toBe(50);
    expect(acquireAll(limits, second)).toBe(count);
  },
);

test('leaves connections for new clients, even when several networks have reached their limits', () => {
  // The four networks take 500, 250, 125 and 63 places, which leaves 62.
  const limits = new Limits(1000);
  for (const network of [1, 2, 3, 4]) acquireAll(limits, `2001:db8:${network}::1`);
  expect(acquireAll(limits, '192.0.2.1')).toBeGreaterThan(0);
});

test('a client at its limit can open a new connection after closing an old one', () => {
  const limits = new Limits(2);
  const release = limits.acquire('192.0.2.1')!;
  expect(limits.acquire('192.0.2.1')).toBeUndefined();
  release();
  expect(limits.acquire('192.0.2.1')).toBeDefined();
});
