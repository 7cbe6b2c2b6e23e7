/** Column and row on the board of 15 by 15 cells, from its top left. */
export type Cell = readonly [column: number, row: number];

const cellsBetween = (from: Cell, to: Cell): Cell[] => {
  const length = Math.max(Math.abs(to[0] - from[0]), Math.abs(to[1] - from[1]));
  const coordinate = (axis: 0 | 1, step: number) =>
    from[axis] + Math.sign(to[axis] - from[axis]) * step;
  return Array.from({ length: length + 1 }, (_, step) => [
    coordinate(0, step),
    coordinate(1, step),
  ]);
};

// The quarter of the board whose yard is at the bottom left. Each next one is the same, turned clockwise.

/** Of the way around the board, which all tokens share: from one start to the cell before the next. */
export const WAY: readonly Cell[] = [
  ...cellsBetween([6, 14], [6, 9]),
  ...cellsBetween([5, 8], [0, 8]),
  [0, 7],
];
/** The last cells before home. */
export const LANE: readonly Cell[] = cellsBetween([7, 13], [7, 9]);
const HOME_CELL: Cell = [6.1, 7.9];
const YARD_CENTER: Cell = [2.5, 11.5];

/** How many steps lead around the board, and to the first cell of the lane. */
export const RING_LENGTH = 4 * WAY.length;
export const HOME = RING_LENGTH + LANE.length;

/** Nobody is captured on a start, nor on the ninth cell from one, whosever it is. */
export const isSafe = (steps: number): boolean => [0, 8].includes(steps % WAY.length);

const rotated = ([column, row]: Cell, quarters: number): Cell =>
  quarters > 0 ? rotated([14 - row, column], quarters - 1) : [column, row];

/**
 * Where a token stands after so many steps from its start, below 0 in its yard. `corner` is its owner's:
 * 0 at the bottom left, then clockwise.
 */
export function tokenCell(corner: number, token: number, steps: number): Cell {
  if (steps < 0) {
    const [column, row] = rotated(YARD_CENTER, corner % 4);
    // Above them is room for a name.
    return [column + (token % 2 ? 0.95 : -0.95), row + (token > 1 ? 1.4 : -0.5)];
  }
  if (steps >= HOME) return rotated(HOME_CELL, corner % 4);
  if (steps >= RING_LENGTH) return rotated(LANE[steps - RING_LENGTH]!, corner % 4);
  const quarter = Math.floor(steps / WAY.length);
  return rotated(WAY[steps % WAY.length]!, (corner + quarter) % 4);
}
