/*
 * Checks the parsing, number conversion and mixing of hex colors against fixed values.
 */
import { expect, test } from 'vitest';
import { fromArgb, mix, parseHexColor, toArgb } from './colors';

test.each([
  ['#176fd2', '#176FD2'],
  [' ABCDEF ', '#ABCDEF'],
  ['#12345', null],
  ['#1234567', null],
  ['12345G', null],
  ['', null],
])('parses the typed color %o as %o', (text, color) => {
  expect(parseHexColor(text)).toBe(color);
});

test('converts colors to numbers and back', () => {
  expect(toArgb('#FF9934')).toBe(0xffff9934);
  expect(fromArgb(0xff000001)).toBe('#000001');
  expect(fromArgb(toArgb('#000000DD'))).toBe('#000000DD');
});

test('mixes each color channel proportionally', () => {
  // Halfway to 255 is 127.5, which rounds to 128, or 80 in hex; halfway to 128 is 64, or 40.
  expect(mix('#000000', '#FF8000', 0.5)).toBe('#804000');
});
