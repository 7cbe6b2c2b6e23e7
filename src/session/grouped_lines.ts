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
const MAX_LINES_PER_PERSON = 3;

/** What has happened in the same way since then: the lines that tell it, each with those for whom it stands. */
interface LineGroup {
  readonly since: number;
  readonly entries: readonly { readonly line: PublicLine; readonly people: readonly Nickname[] }[];
}

const lineGroups = perOwner<RoomState, Map<string, LineGroup>>(() => new Map());

/**
 * Writes a line that anybody can cause, again and again or under ever new names. Only so many come in a while. The
 * last of them, or of theirs, then moves to the end with everybody who follows, and counts the others: so it takes no
 * more room, and stands where it belongs.
 */
export function appendGroupedLine(
  kind: string,
  person: Nickname,
  maxLines: number,
  createLine: (others: readonly Nickname[]) => NewPublicLine,
): void {
  const group = lineGroups(model.room).get(kind);
  const isExpired = !group || timeSince(platform.clock, group.since) >= WINDOW_MS;
  const { since, entries }: LineGroup = isExpired
    ? { since: platform.clock.now(), entries: [] }
    : group;
  const personLines = entries.filter(({ people }) => people.includes(person));
  const hasReachedOwnLimit = personLines.length >= MAX_LINES_PER_PERSON;
  const isMerging = hasReachedOwnLimit || entries.length >= maxLines;
  const merged = isMerging ? (hasReachedOwnLimit ? personLines : entries).at(-1) : undefined;
  if (merged) model.room.publicLines.removeWhere((line) => line === merged.line);
  const others = (merged?.people ?? []).filter((one) => one !== person);
  const line = appendPublicLine(createLine(others));
  const remaining = entries.filter((one) => one !== merged);
  lineGroups(model.room).set(kind, {
    since,
    entries: [...remaining, { line, people: [...others, person] }],
  });
}
