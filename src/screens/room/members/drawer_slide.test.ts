/*
 * Pins the limits that decide whether a released drawer ends open or closed, and the duration of
 * the slide.
 */
import { expect, test } from 'vitest';
import { opensAfterPull, slideDuration } from './drawer_slide';

test.each([
  // Columns: was open, position, velocity, is open afterwards.
  [false, 0.32, 420, false],
  [false, 0.33, 0, true],
  [false, 0.05, 421, true],
  [true, 0.8, -301, false],
  [true, 0.8, -299, true],
  [true, 0.77, 0, false],
])(
  'releasing the drawer (open before: %s) at position %f and %i px/s leaves it open: %s',
  (wasOpen, position, velocity, isOpen) => {
    expect(opensAfterPull(wasOpen, position, velocity)).toBe(isOpen);
  },
);

// Above 900 px/s the duration shrinks: 0.2 gives 46, raised to 90, then 65, raised to 70.
test.each([
  [1, 0, 230],
  [0.2, 0, 90],
  [1, -1000, 166],
  [0.2, 1000, 70],
  [0, 0, 0],
])(
  'sliding the drawer by %f of its width at %i px/s takes %i ms',
  (distance, velocity, duration) => {
    expect(slideDuration(distance, velocity)).toBe(duration);
  },
);
