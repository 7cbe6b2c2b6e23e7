/** The numbers of the tiles, row by row; 0 is the gap. */
type Tiles = readonly number[];

const SIDE = 3;
const SHUFFLES = 70;
const SOLVED: Tiles = [1, 2, 3, 4, 5, 6, 7, 8, 0];

export const isSolved = (tiles: Tiles) => tiles.every((tile, index) => tile === SOLVED[index]);

const isBeside = (a: number, b: number) =>
  Math.abs((a % SIDE) - (b % SIDE)) + Math.abs(Math.floor(a / SIDE) - Math.floor(b / SIDE)) === 1;

/** The tiles after moving the tile at `index` into the gap; null if it isn't next to the gap. */
export function slideTile(tiles: Tiles, index: number): Tiles | null {
  const gap = tiles.indexOf(0);
  return isBeside(gap, index) ? tiles.with(gap, tiles[index]!).with(index, 0) : null;
}

/** Shuffles the tiles by making random moves, so that the puzzle can always be solved. */
export function shuffleTiles(random: () => number = Math.random): Tiles {
  let tiles = SOLVED;
  for (let count = 0; count < SHUFFLES; count += 1) {
    const moves = tiles
      .map((_, index) => slideTile(tiles, index))
      .filter((moved) => moved !== null);
    tiles = moves[Math.floor(random() * moves.length)]!;
  }
  return tiles;
}
