import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { showFailure, snackBars } from './snack_bars';
import { underWay } from './under_way';

beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
});

test('a refusal goes once the same is asked again', async () => {
  const shown = () => {
    vi.advanceTimersByTime(200);
    return snackBars.current?.message;
  };
  const answer = new Promise(() => {});
  await underWay.run('order', async () => showFailure('', 'Refused'));
  expect(shown()).toBe('Refused');
  void underWay.run('something else', () => answer);
  expect(shown()).toBe('Refused');
  void underWay.run('order', () => answer);
  expect(shown()).toBeUndefined();
});
