import { type Cell, HOME_CELL, LANES, RING, RING_LENGTH } from '../ludo_board/cells';

const YARDS: readonly Cell[] = [
  [2, 11],
  [2, 2],
  [11, 2],
  [11, 11],
];
const SEAT_LANES = [LANES.bottom, LANES.top, LANES.right, LANES.left] as const;
const STEPS_BETWEEN_STARTS = 13;
const HOME = 57;

/** Where a token stands whose owner has the seat of this place at the table. */
export function tokenCell(seat: number, token: number, position: number): Cell {
  if (position < 0) {
    const [column, row] = YARDS[seat % 4]!;
    return [column + 2 * (token % 2), row + 2 * Math.floor((token % 4) / 2)];
  }
  if (position >= HOME) return HOME_CELL;
  if (position >= RING_LENGTH) return SEAT_LANES[seat % 4]![position - RING_LENGTH]!;
  return RING[(position + STEPS_BETWEEN_STARTS * seat) % RING_LENGTH]!;
}
