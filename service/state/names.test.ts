/*
 * Checks that guest ids are distinct and reproducible in a fresh `Names`.
 */
import { expect, test } from 'vitest';
import { Names } from './names';

test('among 100,000 phones, no two get the same guest id', () => {
  const names = new Names();
  const ids = new Set<number>();
  for (let phone = 0; phone < 100_000; phone += 1) ids.add(names.guestId('Sara', `phone ${phone}`));
  expect(ids.size).toBe(100_000);
  // Ids are 52 hash bits plus 1.9 billion, which stays below 2 ** 53.
  expect(Math.max(...ids)).toBeLessThanOrEqual(Number.MAX_SAFE_INTEGER);
  expect(names.guestId('sara', 'phone 0')).toBe(new Names().guestId('Sara', 'phone 0'));
}, 60_000);
