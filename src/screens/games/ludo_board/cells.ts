/** Column and row on the board of 15 by 15 cells, from its top left. */
export type Cell = readonly [column: number, row: number];

const run = (from: Cell, to: Cell): Cell[] => {
  const length = Math.max(Math.abs(to[0] - from[0]), Math.abs(to[1] - from[1]));
  const at = (axis: 0 | 1, step: number) => from[axis] + Math.sign(to[axis] - from[axis]) * step;
  return Array.from({ length: length + 1 }, (_, step) => [at(0, step), at(1, step)]);
};

/** The way around the board, which all tokens share. Its last two steps are one cell. */
export const RING: readonly Cell[] = [
  ...run([7, 13], [7, 9]),
  [7, 8],
  ...run([6, 8], [1, 8]),
  ...run([0, 8], [0, 7]),
  ...run([1, 7], [6, 7]),
  ...run([6, 6], [6, 1]),
  ...run([6, 0], [8, 0]),
  ...run([8, 1], [8, 5]),
  ...run([9, 6], [13, 6]),
  ...run([14, 7], [14, 8]),
  ...run([13, 8], [9, 8]),
  ...run([8, 9], [8, 13]),
  [8, 13],
];

/** On these nobody is captured. The first of each pair is where a colour starts. */
export const SAFE_STEPS: ReadonlySet<number> = new Set([0, 8, 13, 21, 26, 34, 39, 47]);

/** The last cells before home, from each side of the board. */
export const LANES = {
  bottom: run([7, 13], [7, 9]),
  top: run([7, 1], [7, 5]),
  right: run([13, 7], [9, 7]),
  left: run([1, 7], [5, 7]),
} as const;

export const HOME_CELL: Cell = [7, 7];

export const RING_LENGTH = RING.length;
