/*
 * Tests that `bounded` resolves even if its step throws, rejects or never settles, on a fake
 * platform whose clock the test advances.
 */
import { expect, test } from 'vitest';
import { bounded } from './bounded';
import { fakePlatform } from './fake/fake_platform';
import { usePlatform } from './platform';

test('goes on after a step that fails, at once or later, and after two seconds of a slow one', async () => {
  const device = fakePlatform();
  usePlatform(device);
  await bounded(() => {
    throw new Error('at once');
  });
  await bounded(() => Promise.reject(new Error('later')));

  let over = false;
  // Not awaited, because the time only moves in the lines below.
  void bounded(() => new Promise(() => {})).then(() => {
    over = true;
  });
  await device.clock.advance(1999);
  expect(over).toBe(false);
  await device.clock.advance(1);
  expect(over).toBe(true);
});
