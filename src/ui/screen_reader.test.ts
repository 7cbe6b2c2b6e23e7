/*
 * Checks which announcements the live region holds after a burst, by rendering it to static markup
 * under fake timers.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { announceToScreenReader, LiveRegion } from './screen_reader';

beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
});

const announced = () => renderToStaticMarkup(createElement(LiveRegion)).match(/(?<=>)[^<]+/g);

test('if many chat lines arrive at once, announces only the first few and the newest one', () => {
  let isNews = true;
  const announceMany = () => {
    for (let line = 1; line <= 100; line++) announceToScreenReader(`${line}`, () => isNews);
  };
  announceMany();
  announceToScreenReader('Muted');
  expect(announced()).toEqual(['1', '2', '3', '4', '5', 'Muted']);
  vi.advanceTimersByTime(3000);
  expect(announced()).toEqual(['100']);
  announceMany();
  // The earlier `100` still takes one of the five places, so 1 to 4 appear and the rest are held
  // back. The callback is asked only when a place frees up, so this late change drops the held
  // one.
  isNews = false;
  vi.advanceTimersByTime(3000);
  expect(announced()).toBeNull();
});
