import { expect, test } from 'vitest';
import { Limits } from './limits';

/** How many places an address gets when it asks for more than there are. */
function takeAll(limits: Limits, address: string): number {
  let places = 0;
  while (limits.enter(address)) places++;
  return places;
}

test.each([
  ['2001:db8:1::1', '2001:db8:1:fff::2', 0],
  ['2001:db8:1::1', '2001:db8:2::1', 25],
  ['::ffff:192.0.2.1', '192.0.2.1', 0],
  ['::ffff:192.0.2.1', '::ffff:192.0.2.2', 25],
])('when %s has taken its places, %s gets %i', (first, second, places) => {
  const limits = new Limits(100);
  expect(takeAll(limits, first)).toBe(50);
  expect(takeAll(limits, second)).toBe(places);
});

test('no network takes the last places', () => {
  const limits = new Limits(1000);
  for (const network of [1, 2, 3, 4]) takeAll(limits, `2001:db8:${network}::1`);
  expect(takeAll(limits, '192.0.2.1')).toBeGreaterThan(0);
});

test('a place that was given back can be taken again', () => {
  const limits = new Limits(2);
  const leave = limits.enter('192.0.2.1')!;
  expect(limits.enter('192.0.2.1')).toBeUndefined();
  leave();
  expect(limits.enter('192.0.2.1')).toBeDefined();
});
