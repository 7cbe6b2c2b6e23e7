/*
 * Checks when snack bars appear, replace each other and vanish, reading the messages from the
 * shared `snackBars` store. That store lives on between tests, so each test ends with no bars
 * left.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pendingTasks } from './pending_tasks';
import { hideMessage, showFailure, showNotice, showWarning, snackBars } from './snack_bars';

beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
});

/**
 * Showing and dismissing wait 150 ms for a possible tap, so 200 ms lets the queued changes run
 * first.
 */
const shown = () => {
  vi.advanceTimersByTime(200);
  return snackBars.shown.map(({ message }) => message);
};

test('hides a failure message when the failed task is started again', async () => {
  // Never settles, so the tasks started with it stay in progress.
  const answer = new Promise(() => {});
  await pendingTasks.run('order', async () => showFailure('', 'Refused'));
  expect(shown()).toEqual(['Refused']);
  void pendingTasks.run('something else', () => answer);
  expect(shown()).toEqual(['Refused']);
  void pendingTasks.run('order', () => answer);
  expect(shown()).toEqual([]);
});

test('a message that a dialog shows instead disappears, even if it is only about to appear', () => {
  showWarning('Muted', 'Room');
  showWarning('Session ended', 'Account');
  // Both warnings are still queued here. The queue runs in order, so this finds the second one
  // already shown.
  hideMessage('Session ended');
  expect(shown()).toEqual(['Muted']);
  hideMessage('Muted');
  expect(shown()).toEqual([]);
});

test('keeps earlier warnings on the screen when a new snack bar appears', () => {
  showNotice('', 'Saved');
  showWarning('Muted', 'Room');
  showWarning('Camera off', 'Room');
  expect(shown()).toEqual(['Muted', 'Camera off']);
  showFailure('', 'Refused');
  showNotice('', 'Copied');
  showWarning('Muted', 'Room');
  expect(shown()).toEqual(['Camera off', 'Muted']);
  // Each warning keeps the last two others: Camera off, Muted, 1; then Muted, 1, 2; then 1, 2, 3;
  // then 2, 3, 4.
  for (const text of ['1', '2', '3', '4']) showWarning(text, 'Room');
  expect(shown()).toEqual(['2', '3', '4']);
  vi.advanceTimersByTime(5000);
  expect(shown()).toEqual([]);
});
