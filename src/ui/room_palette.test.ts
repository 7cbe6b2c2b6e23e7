/*
 * Pins sample results of paletteOf and readableWithWhite as exact hex values: text colors, mixed
 * shades and darkening for white text.
 */
import { expect, test } from 'vitest';
import { readableWithWhite } from './colors';
import { paletteOf } from './room_palette';

test.each([
  ['#FFFFFF', '#181818'],
  ['#808080', '#FFFFFF'],
  ['#FFCE0F', '#181818'],
  ['#2F80ED', '#FFFFFF'],
])('text on the room color %s is displayed in the readable color %s', (color, text) => {
  expect(paletteOf(color, color).onPrimary).toBe(text);
});

test('derives light tints and dark shades from the room colors', () => {
  // Mixing in 0.84 of white lifts red's zero channels to 214 (D6); 0.72 of black leaves 71 (47) of
  // blue's 255.
  expect(paletteOf('#FF0000', '#0000FF')).toMatchObject({
    primaryTint: '#FFD6D6',
    secondTint: '#9494FF',
    primaryGlow: '#FF00002E',
    secondDeep: '#000047',
  });
});

test('darkens only colors that are too light for white text', () => {
  expect(readableWithWhite('#1F4E9E')).toBe('#1F4E9E');
  expect(readableWithWhite('#FFFFFF')).toBe('#737373');
});
