import { expect, test } from 'vitest';
import { readableWithWhite } from './colors';
import { paletteOf } from './room_palette';

test.each([
  ['#FFFFFF', '#181818'],
  ['#808080', '#FFFFFF'],
  ['#FFCE0F', '#181818'],
  ['#2F80ED', '#FFFFFF'],
])('On a room of %s texts are %s', (color, text) => {
  expect(paletteOf(color, color).onPrimary).toBe(text);
});

test('The tints lie between the room and white, the deep shades between it and black', () => {
  expect(paletteOf('#FF0000', '#0000FF')).toMatchObject({
    primaryTint: '#FFD6D6',
    secondTint: '#9494FF',
    primaryGlow: '#FF00002E',
    secondDeep: '#000047',
  });
});

test('Only a colour that is too pale is darkened', () => {
  expect(readableWithWhite('#1F4E9E')).toBe('#1F4E9E');
  expect(readableWithWhite('#FFFFFF')).toBe('#737373');
});
