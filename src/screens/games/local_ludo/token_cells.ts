/*
 * Turns a token's progress into a cell by trying the ring first, then the home lane, then the
 * yard.
 */
import { type Cell, LANES, RING } from '../ludo_board/cells';
import { type LudoColor, ringStep } from './ludo_game';

const YARD_CORNERS: Readonly<Record<LudoColor, Cell>> = {
  red: [0, 9],
  yellow: [9, 0],
  blue: [0, 0],
  green: [9, 9],
};

const HOME_LANES: Readonly<Record<LudoColor, readonly Cell[]>> = {
  yellow: [...LANES.top, [7, 6]],
  red: [...LANES.left, [6, 7]],
  blue: [...LANES.bottom, [7, 8]],
  green: [...LANES.right, [8, 7]],
};

/** Where a token stands, in the board's own frame. */
export function tokenCell(color: LudoColor, index: number, progress: number): Cell {
  const step = ringStep(color, progress);
  if (step !== null) return RING[step]!;
  // Progress 52 gives index 0 and 57 gives index 5.
  if (progress >= 0) return HOME_LANES[color][Math.min(progress - 52, 5)]!;
  const [column, row] = YARD_CORNERS[color];
  // Two by two, three cells apart: index 3 of red is at column 0 + 1 + 3 = 4, row 9 + 1 + 3 = 13.
  return [column + 1 + 3 * (index % 2), row + 1 + 3 * Math.floor(index / 2)];
}
