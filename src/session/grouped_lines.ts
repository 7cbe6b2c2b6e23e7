import type { PublicLine } from '../model/lines';
import { model } from '../model/model';
import type { Nickname } from '../model/nicknames';
import type { RoomState } from '../model/room_state';
import { timeSince } from '../platform/clock';
import { platform } from '../platform/platform';
import { perOwner } from './per_owner';
import { appendPublicLine, type NewPublicLine } from './public_lines';

const WINDOW_MS = 5 * 60_000;

/** So many lines somebody has alone, however often they do it again. */
const MOST_OF_ONE = 3;

/** What has happened in the same way since then: the lines that tell it, each with those for whom it stands. */
interface Crowd {
  readonly since: number;
  readonly told: readonly { readonly line: PublicLine; readonly people: readonly Nickname[] }[];
}

const crowds = perOwner<RoomState, Map<string, Crowd>>(() => new Map());

/**
 * Writes a line that anybody can cause, again and again or under ever new names. Only so many come in a while. The
 * last of them, or of theirs, then moves to the end with everybody who follows, and counts the others: so it takes no
 * more room, and stands where it belongs.
 */
export function appendGroupedLine(
  what: string,
  who: Nickname,
  most: number,
  lineWith: (others: readonly Nickname[]) => NewPublicLine,
): void {
  const known = crowds(model.room).get(what);
  const isOver = !known || timeSince(platform.clock, known.since) >= WINDOW_MS;
  const { since, told }: Crowd = isOver ? { since: platform.clock.now(), told: [] } : known;
  const theirs = told.filter(({ people }) => people.includes(who));
  const isTheirs = theirs.length >= MOST_OF_ONE;
  const isMoving = isTheirs || told.length >= most;
  const last = isMoving ? (isTheirs ? theirs : told).at(-1) : undefined;
  if (last) model.room.publicLines.removeWhere((line) => line === last.line);
  const others = (last?.people ?? []).filter((one) => one !== who);
  const line = appendPublicLine(lineWith(others));
  const staying = told.filter((one) => one !== last);
  crowds(model.room).set(what, {
    since,
    told: [...staying, { line, people: [...others, who] }],
  });
}
