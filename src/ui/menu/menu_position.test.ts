import { expect, test } from 'vitest';
import { positionBeside } from './menu_position';

test.each([
  ['starts at the finger', 100, 200, 400, 100],
  ['ends at the finger', 350, 200, 400, 150],
  ['keeps a distance from the edges', 4, 200, 400, 8],
  ['covers the finger if neither side has enough space', 200, 300, 400, 8],
])('a menu %s', (_, finger, length, screen, expected) => {
  expect(positionBeside(finger, length, screen)).toBe(expected);
});
