/*
 * Checks with a limit of two that the oldest keys are the ones dropped, also after a key was
 * forgotten in between.
 */
import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { RecentKeys } from './recent_keys';

test('deletes the oldest key whenever there are too many', () => {
  setPlatform(fakePlatform());
  const keys = new RecentKeys<string>(2);
  const add = (added: string) => [...added].map((key) => keys.isRepeated(key));
  add('abcd');
  keys.forget('c');
  // After "abcd", c and d remain; forgetting c leaves room for e. Then f drives out d, and g
  // drives out e, leaving f and g.
  add('efg');
  expect(add('fg')).toEqual([true, true]);
  expect(add('de')).toEqual([false, false]);
});
