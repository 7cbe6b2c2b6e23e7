/*
 * Checks menu placement along one axis and next to a button.
 */
import { expect, test } from 'vitest';
import { positionAtButton, positionBeside } from './menu_position';

// In the last row, the menu can start at 400 - 8 - 300 = 92 at most. Ending at the finger would
// give 200 - 300 = -100, which is raised to the margin of 8.
test.each([
  ['starts at the finger', 100, 200, 400, 100],
  ['ends at the finger', 350, 200, 400, 150],
  ['keeps a distance from the edges', 4, 200, 400, 8],
  ['covers the finger if neither side has enough space', 200, 300, 400, 8],
])('a menu %s', (_, finger, length, screen, expected) => {
  expect(positionBeside(finger, length, screen)).toBe(expected);
});

// In the last row, 338 pixels are free above and 394 below, both less than 420.
test.each([
  ['below a button at the top', { left: 340, top: 3 }, 300, { x: 172, y: 51 }],
  ['above a button at the bottom', { left: 60, top: 750 }, 300, { x: 60, y: 446 }],
  ['as a sheet if it would cover the button', { left: 60, top: 350 }, 420, null],
])('a menu opens %s', (_, { left, top }, height, expected) => {
  const button = { left, right: left + 44, top, bottom: top + 44 };
  const screen = { width: 390, height: 800 };
  expect(positionAtButton(button, { width: 210, height }, screen)).toEqual(expected);
});
