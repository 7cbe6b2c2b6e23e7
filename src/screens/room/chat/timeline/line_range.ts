import type { Line } from './line_filter';

/** The minimum heights of lines, in pixels. */
const MESSAGE_HEIGHT = 49;
const SYSTEM_HEIGHT = 20;
/**
 * In screen heights: the limit for the lines that stay drawn while the user scrolls through older
 * ones. Each line counts with its minimum height.
 */
const MAX_SCREENS = 7;

/**
 * The range of lines that are drawn while the user reads older ones, as the keys of the first and
 * the last line.
 */
export interface LineRange {
  readonly first: number;
  readonly last: number;
}

/** The drawn part of a timeline. */
export interface DrawnLines {
  readonly lines: readonly Line[];
  /** The number of lines before the drawn ones. */
  readonly older: number;
  /** The number of lines after the drawn ones. */
  readonly newer: number;
}

/** The lines in the range. If the range is null, the newest lines that fill a screen. */
export function linesInRange(allLines: readonly Line[], range: LineRange | null): DrawnLines {
  const end = range ? indexOfKey(allLines, range.last + 1) : allLines.length;
  const start = range
    ? indexOfKey(allLines, range.first)
    : indexAtDistance(allLines, end, -1, maxViewHeight());
  return sliceLines(allLines, start, end);
}

/**
 * The lines to draw while the view follows the newest ones. Of the lines that are already drawn, up
 * to a screenful is kept. New lines are drawn only until they fill `pixels`: if many arrive while
 * the keyboard is open, most of them would never be seen.
 */
export function newestLines(
  allLines: readonly Line[],
  drawn: DrawnLines,
  pixels: number,
): DrawnLines {
  const { first, last } = rangeOf(drawn.lines);
  const neededStart = indexAtDistance(allLines, allLines.length, -1, pixels);
  const keptStart = Math.max(
    indexOfKey(allLines, first),
    indexAtDistance(allLines, allLines.length, -1, maxViewHeight()),
  );
  const isJoined = indexOfKey(allLines, last + 1) >= neededStart;
  return sliceLines(
    allLines,
    isJoined ? Math.min(neededStart, keptStart) : neededStart,
    allLines.length,
  );
}

function sliceLines(allLines: readonly Line[], start: number, end: number): DrawnLines {
  return { lines: allLines.slice(start, end), older: start, newer: allLines.length - end };
}

export function rangeOf(lines: readonly Line[]): LineRange {
  return { first: lines[0]?.key ?? 0, last: lines.at(-1)?.key ?? 0 };
}

/** The range that begins with the line at the index `start`. */
export function rangeFrom(allLines: readonly Line[], start: number): LineRange {
  return rangeOf(allLines.slice(start, indexAtDistance(allLines, start, 1, 2 * maxViewHeight())));
}

/** Extends the range by a screenful of older lines, and drops lines that are then far below the view. */
export function withOlder(allLines: readonly Line[], { lines, older }: DrawnLines): LineRange {
  const start = indexAtDistance(allLines, older, -1, maxViewHeight());
  const end = Math.min(
    older + lines.length,
    indexAtDistance(allLines, start, 1, MAX_SCREENS * maxViewHeight()),
  );
  return rangeOf(allLines.slice(start, end));
}

/** Extends the range by a screenful of newer lines, and drops lines that are then far above the view. */
export function withNewer(allLines: readonly Line[], { lines, older }: DrawnLines): LineRange {
  const end = indexAtDistance(allLines, older + lines.length, 1, maxViewHeight());
  const start = Math.max(older, indexAtDistance(allLines, end, -1, MAX_SCREENS * maxViewHeight()));
  return rangeOf(allLines.slice(start, end));
}

/** The maximum height that the view can have in any orientation, with or without the keyboard. */
export function maxViewHeight(): number {
  return Math.max(screen.width, screen.height);
}

/**
 * The index of the line with the key, or of the next line if that one was removed. Keys increase
 * from line to line.
 */
export function indexOfKey(allLines: readonly Line[], key: number): number {
  let [low, high] = [0, allLines.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((allLines[middle]?.key ?? 0) < key) low = middle + 1;
    else high = middle;
  }
  return low;
}

/**
 * Counts lines from the index `from` until they fill at least `pixels`, and returns the index
 * reached. Goes towards older lines if `step` is -1.
 */
function indexAtDistance(
  allLines: readonly Line[],
  from: number,
  step: 1 | -1,
  pixels: number,
): number {
  let [index, remaining] = [from, pixels];
  while (remaining > 0) {
    const line = allLines[step < 0 ? index - 1 : index];
    if (!line) break;
    remaining -= line.kind === 'message' ? MESSAGE_HEIGHT : SYSTEM_HEIGHT;
    index += step;
  }
  return index;
}
