/*
 * Checks the rules of the block, tile and maze puzzles by calling their functions directly. The
 * block tests draw their boards as text with `stacked`, and the maze test searches the real map
 * with `moveInMaze`.
 */
import { expect, test } from 'vitest';
import { type Blocks, dropBlock, emptyBlocks } from './blocks';
import { moveInMaze } from './maze_map';
import { isSolved, shuffleTiles, slideTile } from './tiles';

/** Creates blocks from rows, listed from top to bottom. Each digit is a color. */
const stacked = (...rows: string[]): Blocks => {
  const filled = rows.map((row) => [...row].map((cell) => (cell === '.' ? null : Number(cell))));
  return [...emptyBlocks().slice(rows.length), ...filled];
};

// Each cleared block is worth 10 points. In the third case, a row and a column of three share a
// block that counts once: 3 + 3 - 1 = 5 blocks, or 50 points. In the fourth, the row of 1s gives
// 30, then the 2 above it falls onto two others for 30 more.
test.each([
  ['three in a column', stacked('0....', '0....'), 0, 0, 30],
  ['four in a row', stacked('1.11.'), 1, 1, 40],
  ['a row and a column that share a cell', stacked('11...', '231..', '321..'), 2, 1, 50],
  ['a run that forms as blocks fall', stacked('2....', '11...', '234..', '243..'), 2, 1, 60],
  ['blocks that only touch at their corners', stacked('.1...', '20...'), 0, 1, 0],
])('counts the points for %s', (_, blocks, column, color, points) => {
  expect(dropBlock(blocks, column, color)?.points).toBe(points);
});

test("blocks can't be dropped into a full column", () => {
  const full = stacked('0....', '1....', '0....', '1....', '0....', '1....');
  expect(dropBlock(full, 0, 0)).toBeNull();
  expect(dropBlock(full, 1, 0)?.blocks.at(-1)).toEqual([1, 0, null, null, null]);
});

test('only tiles beside the gap can move, and a shuffled puzzle can be solved', () => {
  const solved = [1, 2, 3, 4, 5, 6, 7, 8, 0];
  expect(slideTile(solved, 4)).toBeNull();
  // The gap is at index 8. It is zero steps away from itself, so it can't be moved either.
  expect(slideTile(solved, 8)).toBeNull();
  expect(slideTile(solved, 5)).toEqual([1, 2, 3, 4, 5, 0, 7, 8, 6]);
  const tiles = shuffleTiles();
  // A puzzle of this size can be solved if it has an even number of inversions.
  const inversions = tiles.flatMap((a, i) => tiles.slice(i).filter((b) => a && b && a > b)).length;
  expect(inversions % 2).toBe(0);
  expect(isSolved(solved)).toBe(true);
});

test('the maze has walls and edges, and the shortest path to the flag has fourteen steps', () => {
  const start = { row: 0, column: 0 };
  expect(moveInMaze(start, -1, 0)).toBeNull();
  expect(moveInMaze({ row: 0, column: 3 }, 0, 1)).toBeNull();
  let reached = [start];
  const seen = new Set(['0,0']);
  let steps = 0;
  // Searches in rounds: after round n, `reached` holds the cells whose shortest path has n steps.
  // `seen` keeps a cell from being reached twice.
  while (!seen.has('7,7')) {
    steps += 1;
    reached = reached.flatMap((place) =>
      [
        [1, 0],
        [-1, 0],
        [0, 1],
        [0, -1],
      ].flatMap(([rows, columns]) => {
        const next = moveInMaze(place, rows!, columns!);
        const key = next && `${next.row},${next.column}`;
        if (!key || seen.has(key)) return [];
        seen.add(key);
        return [next];
      }),
    );
  }
  // The flag is 7 rows and 7 columns away, so no path could be shorter than 7 + 7 = 14.
  expect(steps).toBe(14);
});
