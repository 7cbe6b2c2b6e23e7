import type { PublicLine } from '../model/lines';
import { model } from '../model/model';
import type { RoomState } from '../model/room_state';
import { timeSince } from '../platform/clock';
import { platform } from '../platform/platform';
import { memory } from './memory';
import { appendPublicLine, type NewPublicLine } from './public_lines';

const WINDOW_MS = 5 * 60_000;

/** What has happened in the same way since then, and the line that tells it last. */
interface Crowd {
  readonly since: number;
  readonly people: Set<string>;
  count: number;
  line: PublicLine | null;
}

const crowds = memory<RoomState, Map<string, Crowd>>(() => new Map());

/**
 * Writes a line that anybody can cause, under ever new names. Only so many come in a while: the last of them
 * counts those that follow, in its place, and pushes out of sight nothing that people write.
 */
export function appendLineOfMany(
  what: string,
  who: string,
  most: number,
  lineWith: (others: number) => NewPublicLine,
): void {
  const { publicLines } = model.room;
  const known = crowds(model.room).get(what);
  const isOver = !known || timeSince(platform.clock, known.since) >= WINDOW_MS;
  const crowd = isOver
    ? { since: platform.clock.now(), people: new Set<string>(), count: 0, line: null }
    : known;
  crowds(model.room).set(what, crowd);
  crowd.count += 1;
  crowd.people.add(who);
  const { count, line } = crowd;
  const next = lineWith(Math.max(crowd.people.size - most, 0));
  if (count > most && line && publicLines.rows.includes(line)) {
    crowd.line = Object.assign(next, { key: line.key, time: platform.clock.now() });
    publicLines.replace(line, crowd.line);
  } else crowd.line = appendPublicLine(next);
}
