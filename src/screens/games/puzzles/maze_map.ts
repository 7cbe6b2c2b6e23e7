const CELLS = [
  'S...#...',
  '.##.#.#.',
  '.#..#.#.',
  '.#.##.#.',
  '.#....#.',
  '.####.#.',
  '......#.',
  '#####..G',
] as const;

export type CellType = 'wall' | 'open' | 'start' | 'goal';
interface Position {
  readonly row: number;
  readonly column: number;
}

const CELL_TYPES: Readonly<Record<string, CellType>> = { '#': 'wall', S: 'start', G: 'goal' };

export const mazeMap: readonly (readonly CellType[])[] = CELLS.map((row) =>
  [...row].map((cell) => CELL_TYPES[cell] ?? 'open'),
);

/** The position after a move; null if a wall or the edge is in the way. */
export function moveInMaze(
  { row, column }: Position,
  rows: number,
  columns: number,
): Position | null {
  const next = { row: row + rows, column: column + columns };
  const cellType = mazeMap[next.row]?.[next.column];
  return cellType && cellType !== 'wall' ? next : null;
}
