import type { Line } from './shown_lines';

/** How high lines are at least, in pixels. */
const MESSAGE_HEIGHT = 46;
const SYSTEM_HEIGHT = 20;
/** So many screens of lines are kept for who goes up and down among older ones. */
const MAX_SCREENS = 7;

/** The keys of the first and the last line that are drawn for who reads older ones. */
export interface LineRange {
  readonly first: number;
  readonly last: number;
}

/** The drawn part of a timeline. */
export interface DrawnLines {
  readonly lines: readonly Line[];
  /** How many come before these. */
  readonly older: number;
  /** How many come after these. */
  readonly newer: number;
}

/** The lines of the range; without one, the newest that fill a screen. */
export function linesOf(all: readonly Line[], range: LineRange | null): DrawnLines {
  const end = range ? indexOfKey(all, range.last + 1) : all.length;
  const start = range ? indexOfKey(all, range.first) : indexAtDistance(all, end, -1, highestView());
  return sliceLines(all, start, end);
}

/**
 * The newest lines for who follows them: up to a screen of those that are drawn stay, but others are
 * drawn only to fill so many pixels. Above a keyboard most lines of a rush would never be seen.
 */
export function newestLines(all: readonly Line[], drawn: DrawnLines, pixels: number): DrawnLines {
  const { first, last } = rangeOf(drawn.lines);
  const needed = indexAtDistance(all, all.length, -1, pixels);
  const kept = Math.max(
    indexOfKey(all, first),
    indexAtDistance(all, all.length, -1, highestView()),
  );
  const isJoined = indexOfKey(all, last + 1) >= needed;
  return sliceLines(all, isJoined ? Math.min(needed, kept) : needed, all.length);
}

function sliceLines(all: readonly Line[], start: number, end: number): DrawnLines {
  return { lines: all.slice(start, end), older: start, newer: all.length - end };
}

export function rangeOf(lines: readonly Line[]): LineRange {
  return { first: lines[0]?.key ?? 0, last: lines.at(-1)?.key ?? 0 };
}

/** The range that begins with that line. */
export function rangeFrom(all: readonly Line[], start: number): LineRange {
  return rangeOf(all.slice(start, indexAtDistance(all, start, 1, 2 * highestView())));
}

/** The range with a screen of older lines more; what is then far below the reader is left out. */
export function withOlder(all: readonly Line[], { lines, older }: DrawnLines): LineRange {
  const start = indexAtDistance(all, older, -1, highestView());
  const end = Math.min(
    older + lines.length,
    indexAtDistance(all, start, 1, MAX_SCREENS * highestView()),
  );
  return rangeOf(all.slice(start, end));
}

/** The range with a screen of newer lines more; what is then far above the reader is left out. */
export function withNewer(all: readonly Line[], { lines, older }: DrawnLines): LineRange {
  const end = indexAtDistance(all, older + lines.length, 1, highestView());
  const start = Math.max(older, indexAtDistance(all, end, -1, MAX_SCREENS * highestView()));
  return rangeOf(all.slice(start, end));
}

/** However the phone is held, and whether its keyboard is open or not. */
export function highestView(): number {
  return Math.max(screen.width, screen.height);
}

/** Where the line with the key is, or the next one if it is gone. Keys grow from line to line. */
export function indexOfKey(all: readonly Line[], key: number): number {
  let [low, high] = [0, all.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((all[middle]?.key ?? 0) < key) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** The end of the lines that surely fill so many pixels, upwards or downwards from an index. */
function indexAtDistance(all: readonly Line[], from: number, step: 1 | -1, pixels: number): number {
  let [index, remaining] = [from, pixels];
  while (remaining > 0) {
    const line = all[step < 0 ? index - 1 : index];
    if (!line) break;
    remaining -= line.kind === 'message' ? MESSAGE_HEIGHT : SYSTEM_HEIGHT;
    index += step;
  }
  return index;
}
