/*
 * Checks the geometry of the token paths: each corner's path from start to home has no jumps or
 * repeated cells, and paths of different corners overlap only on the ring.
 */
import { expect, test } from 'vitest';
import { HOME_STEPS, RING_LENGTH, tokenCell } from './cells';

const CORNERS = [0, 1, 2, 3];
const pathOf = (corner: number) =>
  Array.from({ length: HOME_STEPS + 1 }, (_, steps) => tokenCell(corner, 0, steps));

test('each token moves around the board cell by cell, from beside its yard to its home', () => {
  expect(CORNERS.map((corner) => pathOf(corner)[0])).toEqual([
    [6, 14],
    [0, 6],
    [8, 0],
    [14, 8],
  ]);
  for (const path of CORNERS.map(pathOf)) {
    // Arrays in a Set are compared by identity, so cells become strings first. The 6 are five lane
    // cells and the home.
    expect(new Set(path.map(String)).size).toBe(RING_LENGTH + 6);
    const distances = path
      .slice(1)
      .map(([column, row], step) =>
        Math.max(Math.abs(column - path[step]![0]), Math.abs(row - path[step]![1])),
      );
    // The longest step is the last one, from [7, 9] to [6.1, 7.9], which is 1.1 rows.
    expect(Math.max(...distances)).toBeLessThan(1.2);
  }
});

test('tokens of different players can only meet on the ring of cells that all players share', () => {
  const paths = CORNERS.map(pathOf);
  const ring = paths.flatMap((path) => path.slice(0, RING_LENGTH)).map(String);
  const rest = paths.flatMap((path) => path.slice(RING_LENGTH)).map(String);
  const yards = CORNERS.flatMap((corner) => CORNERS.map((token) => tokenCell(corner, token, -1)));
  expect(new Set(ring).size).toBe(52);
  expect(new Set([...ring, ...rest, ...yards.map(String)]).size).toBe(52 + 4 * 6 + 16);
});
