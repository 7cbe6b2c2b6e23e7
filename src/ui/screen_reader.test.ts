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

const heard = () => renderToStaticMarkup(createElement(LiveRegion)).match(/(?<=>)[^<]+/g);

test('of many lines a few stand there at once, then the newest, and all else is always said', () => {
  let isNews = true;
  const sayMany = () => {
    for (let line = 1; line <= 100; line++) announceToScreenReader(`${line}`, () => isNews);
  };
  sayMany();
  announceToScreenReader('Muted');
  expect(heard()).toEqual(['1', '2', '3', '4', '5', 'Muted']);
  vi.advanceTimersByTime(3000);
  expect(heard()).toEqual(['100']);
  sayMany();
  isNews = false;
  vi.advanceTimersByTime(3000);
  expect(heard()).toBeNull();
});
