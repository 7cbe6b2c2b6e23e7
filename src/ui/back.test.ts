import { expect, test, vi } from 'vitest';
import { goBack, onBack } from './back';

test('the back key closes what lies on top, whatever happens below it meanwhile', () => {
  vi.stubGlobal('history', { pushState: () => {}, go: () => {} });
  const room = {};
  const closed: string[] = [];
  const open = (name: string, owner?: object) => {
    const forget = onBack(() => {
      closed.push(name);
      forget();
    }, owner);
  };
  open('room', room);
  open('game');
  open('camera', room);
  for (let presses = 0; presses < 3; presses++) goBack();
  expect(closed).toEqual(['game', 'camera', 'room']);
});
