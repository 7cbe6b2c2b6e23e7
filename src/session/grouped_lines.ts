import type { PublicLine } from '../model/lines';
import { model } from '../model/model';
import type { Nickname } from '../model/nicknames';
import type { RoomState } from '../model/room_state';
import { timeSince } from '../platform/clock';
import { platform } from '../platform/platform';
import { perOwner } from './per_owner';
import { appendPublicLine, type NewPublicLine } from './public_lines';

const WINDOW_MS = 5 * 60_000;

/** However often the same person repeats something, they get no more separate lines than this. */
const MAX_LINES_PER_PERSON = 3;

/** The lines about one kind of event since `since`, each with the people it stands for. */
interface LineGroup {
  readonly since: number;
  readonly entries: readonly { readonly line: PublicLine; readonly people: readonly Nickname[] }[];
}

const lineGroups = perOwner<RoomState, Map<string, LineGroup>>(() => new Map());

/**
 * Adds a line that anybody can cause, repeatedly or under many names. Within five minutes, only
 * `maxLines` separate lines are added, and a few for each person. After that, the last of them (or the
 * last of that person) moves to the end and counts the others, so that a flood takes up no more space.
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
