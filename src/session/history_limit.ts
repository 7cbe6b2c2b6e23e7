import type { PrivateLine, PublicLine } from '../model/lines';
import { perOwner } from './per_owner';

/** More than anybody scrolls back, and no more than a cheap phone has room for. */
const MAX_LINES = 10_000;
const MAX_CHARACTERS = 4_000_000;
/** So much may come on top before the oldest lines go: looking at all of them takes its time. */
const OVERFLOW_FACTOR = 1.1;

/** What has come to a chat since its lines were last looked at, or more. */
const chatSizes = perOwner<object, { lines: number; characters: number }>(() => ({
  lines: 0,
  characters: 0,
}));

/** The lines for which there is no room now that one more has come to a chat: one guest could else fill the phone. */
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

/** Of what others may write as long as they like. */
function lengthOf(line: PublicLine | PrivateLine): number {
  const body = 'body' in line ? line.body.length : 0;
  const media = 'media' in line ? line.media : null;
  const shown = media ? media.url.length + media.thumbnailUrl.length + media.title.length : 0;
  if (line.kind !== 'message') return body + shown;
  const { reply, sender } = line;
  return body + shown + sender.length + (reply ? reply.name.length + reply.text.length : 0);
}
