import { newLineKey, type PublicLine } from '../model/lines';
import { model } from '../model/model';
import type { RoomState } from '../model/room_state';
import { platform } from '../platform/platform';
import { memory } from './memory';

type New<Line> = Line extends unknown ? Omit<Line, 'key' | 'time'> : never;

/** More than anybody scrolls back, and no more than a cheap phone has room for. */
const MOST_LINES = 10_000;
const MOST_CHARACTERS = 4_000_000;
/** So much may come on top before the oldest lines go: looking at all of them takes its time. */
const SPARE = 1.1;

/** What has come since the lines were last looked at, or more. */
const grown = memory<RoomState, { lines: number; characters: number }>(() => ({
  lines: 0,
  characters: 0,
}));

export type NewPublicLine = New<PublicLine>;

/** Writes a line at the end of the room's public chat. The record itself becomes the line. */
export function appendPublicLine(line: NewPublicLine): PublicLine {
  // In a busy room, copying it would cost more than reading the message.
  const placed = Object.assign(line, { key: newLineKey(), time: platform.clock.now() });
  model.room.publicLines.append(placed);
  forgetOldest(placed);
  return placed;
}

/** One guest could else fill the phone's memory. */
function forgetOldest(newest: PublicLine): void {
  const { room } = model;
  const total = grown(room);
  total.lines += 1;
  total.characters += lengthOf(newest);
  if (total.lines <= MOST_LINES * SPARE && total.characters <= MOST_CHARACTERS * SPARE) return;
  const { rows } = room.publicLines;
  let first = rows.length;
  total.lines = 0;
  total.characters = 0;
  while (first > 0) {
    const length = lengthOf(rows[first - 1]!);
    if (total.lines === MOST_LINES || total.characters + length > MOST_CHARACTERS) break;
    total.lines += 1;
    total.characters += length;
    first -= 1;
  }
  room.publicLines.removeFirst(first);
}

/** Of what others may write as long as they like. */
function lengthOf(line: PublicLine): number {
  const body = 'body' in line ? line.body.length : 0;
  if (line.kind !== 'message') return body;
  const { media, reply, sender } = line;
  const shown = media ? media.url.length + media.thumbnailUrl.length + media.title.length : 0;
  return body + sender.length + shown + (reply ? reply.name.length + reply.text.length : 0);
}
