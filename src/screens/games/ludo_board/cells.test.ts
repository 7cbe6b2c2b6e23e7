import { expect, test } from 'vitest';
import { HOME, RING_LENGTH, tokenCell } from './cells';

const PLACES = [0, 1, 2, 3];
const wayOf = (place: number) =>
  Array.from({ length: HOME + 1 }, (_, steps) => tokenCell(place, 0, steps));

test('each token goes around the board cell by cell, from beside its yard to its home', () => {
  expect(PLACES.map((place) => wayOf(place)[0])).toEqual([
    [6, 14],
    [0, 6],
    [8, 0],
    [14, 8],
  ]);
  for (const way of PLACES.map(wayOf)) {
    expect(new Set(way.map(String)).size).toBe(RING_LENGTH + 6);
    const strides = way
      .slice(1)
      .map(([column, row], step) =>
        Math.max(Math.abs(column - way[step]![0]), Math.abs(row - way[step]![1])),
      );
    expect(Math.max(...strides)).toBeLessThan(1.2);
  }
});

test('only on the way around can tokens of different places meet', () => {
  const ways = PLACES.map(wayOf);
  const ring = ways.flatMap((way) => way.slice(0, RING_LENGTH)).map(String);
  const rest = ways.flatMap((way) => way.slice(RING_LENGTH)).map(String);
  const yards = PLACES.flatMap((place) => PLACES.map((token) => tokenCell(place, token, -1)));
  expect(new Set(ring).size).toBe(52);
  expect(new Set([...ring, ...rest, ...yards.map(String)]).size).toBe(52 + 4 * 6 + 16);
});
