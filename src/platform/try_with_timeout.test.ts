/*
 * Checks that a step that throws, rejects or never settles can't hold up the caller of
 * tryWithTimeout.
 */
import { expect, test } from 'vitest';
import { fakePlatform } from './fake/fake_platform';
import { setPlatform } from './platform';
import { tryWithTimeout } from './try_with_timeout';

test('continues if a step fails or takes longer than two seconds', async () => {
  const device = fakePlatform();
  setPlatform(device);
  await tryWithTimeout(() => {
    throw new Error('at once');
  });
  await tryWithTimeout(() => Promise.reject(new Error('later')));

  let over = false;
  void tryWithTimeout(() => new Promise(() => {})).then(() => {
    over = true;
  });
  // At 1999 ms the default timeout of 2000 ms hasn't passed; one more millisecond ends the wait.
  await device.clock.advance(1999);
  expect(over).toBe(false);
  await device.clock.advance(1);
  expect(over).toBe(true);
});
