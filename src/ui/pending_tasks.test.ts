/*
 * Runs the shared pendingTasks with work that records its name and then fails, which shows skipped
 * repeats, parallel tasks and cleanup after errors.
 */
import { expect, test } from 'vitest';
import { pendingTasks } from './pending_tasks';

test('does not start a task that is already running, but can start it again after a failure', async () => {
  const runs: string[] = [];
  const work = (name: string) => async () => {
    runs.push(name);
    // Keeps 'a' pending one step longer; without it, 'a' would be removed before both tasks are
    // checked below.
    await null;
    throw new Error(name);
  };
  const first = pendingTasks.run('a', work('first'));
  await pendingTasks.run('a', work('second tap'));
  const other = pendingTasks.run('b', work('other'));
  expect([pendingTasks.has('a'), pendingTasks.has('b')]).toEqual([true, true]);
  await expect(first).rejects.toThrow('first');
  await expect(other).rejects.toThrow('other');
  expect([pendingTasks.has('a'), pendingTasks.isAny]).toEqual([false, false]);
  await expect(pendingTasks.run('a', work('again'))).rejects.toThrow('again');
  expect(runs).toEqual(['first', 'other', 'again']);
});
