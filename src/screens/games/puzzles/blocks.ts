/** Rows from top to bottom. Each cell contains the index of a color, or null if it is empty. */
export type Blocks = readonly (readonly (number | null)[])[];

const ROWS = 6;
export const COLUMNS = 5;
const MIN_RUN = 3;
const POINTS_PER_BLOCK = 10;

export const emptyBlocks = (): Blocks =>
  Array.from({ length: ROWS }, () => Array<number | null>(COLUMNS).fill(null));

/** The cells ("row,column") of all horizontal and vertical runs of one color. */
function findRuns(blocks: Blocks): ReadonlySet<string> {
  const rows = blocks.map((row, y) => row.map((_, x) => [y, x] as const));
  const columns = blocks[0]!.map((_, x) => blocks.map((_, y) => [y, x] as const));
  const runCells = new Set<string>();
  for (const line of [...rows, ...columns]) {
    let start = 0;
    for (let end = 1; end <= line.length; end += 1) {
      const color = blocks[line[start]![0]]![line[start]![1]];
      const next = line[end];
      if (next && blocks[next[0]]![next[1]] === color) continue;
      if (color !== null && end - start >= MIN_RUN) {
        for (const place of line.slice(start, end)) runCells.add(place.join());
      }
      start = end;
    }
  }
  return runCells;
}

function closeGaps(blocks: Blocks): Blocks {
  const columns = blocks[0]!.map((_, x) => {
    const colors = blocks.map((row) => row[x]!).filter((color) => color !== null);
    return [...Array<null>(ROWS - colors.length).fill(null), ...colors];
  });
  return blocks.map((_, y) => columns.map((column) => column[y]!));
}

/**
 * Drops a block into a column and removes all runs, including those that form as blocks fall. Returns null if the
 * column is full.
 */
export function dropBlock(
  blocks: Blocks,
  column: number,
  color: number,
): { blocks: Blocks; points: number } | null {
  const row = blocks.findLastIndex((cells) => cells[column] === null);
  if (row < 0) return null;
  let next: Blocks = blocks.with(row, blocks[row]!.with(column, color));
  let points = 0;
  for (let runs = findRuns(next); runs.size; runs = findRuns(next)) {
    points += POINTS_PER_BLOCK * runs.size;
    next = closeGaps(
      next.map((cells, y) => cells.map((c, x) => (runs.has(`${y},${x}`) ? null : c))),
    );
  }
  return { blocks: next, points };
}
