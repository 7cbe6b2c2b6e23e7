import type { PrivateLine, PublicLine } from '../model/lines';
import { perOwner } from './per_owner';

/** More lines than anybody will scroll through, but not too many for a cheap phone. */
const MAX_LINES = 10_000;
const MAX_CHARACTERS = 4_000_000;
/**
 * A chat may exceed its limits by this factor before its oldest lines are removed, since checking all
 * lines takes time.
 */
const OVERFLOW_FACTOR = 1.1;

/** The size of each chat at its last check, plus everything that was added since. */
const chatSizes = perOwner<object, { lines: number; characters: number }>(() => ({
  lines: 0,
  characters: 0,
}));

/**
 * Called for each line that was added to a chat. Returns the oldest lines if they have to be removed, since
 * a single guest could otherwise use up the phone's memory.
 */
export function linesOverLimit<Line extends PublicLine | PrivateLine>(
  chat: object,
  newest: Line,
  all: () => readonly Line[],
): readonly Line[] {
  const total = chatSizes(chat);
  total.lines += 1;
  total.characters += lengthOf(newest);
  if (
    total.lines <= MAX_LINES * OVERFLOW_FACTOR &&
    total.characters <= MAX_CHARACTERS * OVERFLOW_FACTOR
  )
    return [];
  const lines = all();
  let first = lines.length;
  total.lines = 0;
  total.characters = 0;
  while (first > 0) {
    const length = lengthOf(lines[first - 1]!);
    if (total.lines === MAX_LINES || total.characters + length > MAX_CHARACTERS) break;
    total.lines += 1;
    total.characters += length;
    first -= 1;
  }
  return lines.slice(0, first);
}

/** Counts only texts whose length other users can choose. */
function lengthOf(line: PublicLine | PrivateLine): number {
  const body = 'body' in line ? line.body.length : 0;
  const media = 'media' in line ? line.media : null;
  const shown = media ? media.url.length + media.thumbnailUrl.length + media.title.length : 0;
  if (line.kind !== 'message') return body + shown;
  const { reply, sender } = line;
  return body + shown + sender.length + (reply ? reply.name.length + reply.text.length : 0);
}
