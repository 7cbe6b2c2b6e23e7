/** A column and row on the board of 15 by 15 cells, counted from the top left. */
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

// Only the cells for the bottom left corner are listed. The cells for the other corners are calculated by
// rotation.

/**
 * A quarter of the ring that all tokens share: from one player's start to the cell before the next player's start.
 */
export const RING_QUARTER: readonly Cell[] = [
  ...cellsBetween([6, 14], [6, 9]),
  ...cellsBetween([5, 8], [0, 8]),
  [0, 7],
];
/** The last cells before home. Only the player's own tokens can enter them. */
export const HOME_LANE: readonly Cell[] = cellsBetween([7, 13], [7, 9]);
const HOME_CELL: Cell = [6.1, 7.9];
const YARD_CENTER: Cell = [2.5, 11.5];

/** The number of steps around the board before a token enters its home lane. */
export const RING_LENGTH = 4 * RING_QUARTER.length;
export const HOME_STEPS = RING_LENGTH + HOME_LANE.length;

/** Whether a token is safe from capture: on any player's start, or eight cells after a start. */
export const isSafe = (steps: number): boolean => [0, 8].includes(steps % RING_QUARTER.length);

const rotated = ([column, row]: Cell, quarters: number): Cell =>
  quarters > 0 ? rotated([14 - row, column], quarters - 1) : [column, row];

/**
 * The cell that a token reaches after a number of steps from its start. If `steps` is negative, the token is in
 * its yard. `corner` is the player's corner, counted clockwise from 0 at the bottom left.
 */
export function tokenCell(corner: number, token: number, steps: number): Cell {
  if (steps < 0) {
    const [column, row] = rotated(YARD_CENTER, corner % 4);
    // Leaves room for the player's name above the tokens.
    return [column + (token % 2 ? 0.95 : -0.95), row + (token > 1 ? 1.4 : -0.5)];
  }
  if (steps >= HOME_STEPS) return rotated(HOME_CELL, corner % 4);
  if (steps >= RING_LENGTH) return rotated(HOME_LANE[steps - RING_LENGTH]!, corner % 4);
  const quarter = Math.floor(steps / RING_QUARTER.length);
  return rotated(RING_QUARTER[steps % RING_QUARTER.length]!, (corner + quarter) % 4);
}
