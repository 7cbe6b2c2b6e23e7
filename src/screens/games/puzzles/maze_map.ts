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

export type Ground = 'wall' | 'open' | 'start' | 'goal';
interface Place {
  readonly row: number;
  readonly column: number;
}

const GROUNDS: Readonly<Record<string, Ground>> = { '#': 'wall', S: 'start', G: 'goal' };

export const mazeMap: readonly (readonly Ground[])[] = CELLS.map((row) =>
  [...row].map((cell) => GROUNDS[cell] ?? 'open'),
);

/** Null where a wall or the edge is in the way. */
export function stepped({ row, column }: Place, rows: number, columns: number): Place | null {
  const next = { row: row + rows, column: column + columns };
  const ground = mazeMap[next.row]?.[next.column];
  return ground && ground !== 'wall' ? next : null;
}
