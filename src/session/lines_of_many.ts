import type { PublicLine } from '../model/lines';
import { model } from '../model/model';
import type { RoomState } from '../model/room_state';
import { timeSince } from '../platform/clock';
import { platform } from '../platform/platform';
import { memory } from './memory';
import { appendPublicLine, type NewPublicLine } from './public_lines';

const WINDOW_MS = 5 * 60_000;

/** What has happened in the same way since then. */
interface Crowd {
  readonly since: number;
  count: number;
  /** The line that tells it last, and for whom it stands. */
  line: PublicLine | null;
  people: ReadonlySet<string>;
}

const crowds = memory<RoomState, Map<string, Crowd>>(() => new Map());

/**
 * Writes a line that anybody can cause, under ever new names. Only so many come in a while. The last of them moves to
 * the end with everybody who follows, and counts the others: so it takes no more room, and stands where it belongs.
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
    ? { since: platform.clock.now(), count: 0, line: null, people: new Set<string>() }
    : known;
  crowds(model.room).set(what, crowd);
  crowd.count += 1;
  const { line: last } = crowd;
  const isMoving = crowd.count > most;
  crowd.people = new Set([...(isMoving ? crowd.people : []), who]);
  if (isMoving) publicLines.removeWhere((line) => line === last);
  crowd.line = appendPublicLine(lineWith(crowd.people.size - 1));
}
