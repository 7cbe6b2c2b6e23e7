/*
 * Checks that a key admits one task at a time, that different keys run side by side, and that a
 * failure frees the key.
 */
import { expect, test } from 'vitest';
import { underWay } from './under_way';

test('a task runs once at a time, and again after a failure', async () => {
  const runs: string[] = [];
  const work = (name: string) => async () => {
    runs.push(name);
    // Makes the task fail only after a pause, so that it is still in progress when the second tap
    // comes.
    await null;
    throw new Error(name);
  };
  const first = underWay.run('a', work('first'));
  await underWay.run('a', work('second tap'));
  const other = underWay.run('b', work('other'));
  expect([underWay.has('a'), underWay.has('b')]).toEqual([true, true]);
  await expect(first).rejects.toThrow('first');
  await expect(other).rejects.toThrow('other');
  expect([underWay.has('a'), underWay.isAny]).toEqual([false, false]);
  await expect(underWay.run('a', work('again'))).rejects.toThrow('again');
  expect(runs).toEqual(['first', 'other', 'again']);
});
