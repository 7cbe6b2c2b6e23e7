/*
 * Opens three screens, then presses back until all are closed, and compares the order in which
 * they closed.
 */
import { expect, test, vi } from 'vitest';
import { goBack, onBack } from './back';

test('the back key closes the top screen first, even if another screen was opened below it later', () => {
  vi.stubGlobal('history', { pushState: () => {}, go: () => {} });
  const closed: string[] = [];
  const open = (name: string, layer?: Parameters<typeof onBack>[1]) => {
    const removeHandler = onBack(() => {
      closed.push(name);
      removeHandler();
    }, layer);
  };
  open('game');
  // Both go below the game, so the list becomes room, camera, game, and each press runs its last
  // entry.
  open('room', 'first screen');
  open('camera', 'first screen');
  for (let presses = 0; presses < 3; presses++) goBack();
  expect(closed).toEqual(['game', 'camera', 'room']);
});
