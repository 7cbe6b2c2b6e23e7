import type { PublicLine } from '../model/lines';
import { model } from '../model/model';
import type { Nickname } from '../model/nicknames';
import type { RoomState } from '../model/room_state';
import { timeSince } from '../platform/clock';
import { platform } from '../platform/platform';
import { perOwner } from './per_owner';
import { appendPublicLine, type NewPublicLine } from './public_lines';

const WINDOW_MS = 5 * 60_000;

/** The maximum number of separate lines about one person, however often they repeat something. */
const MAX_LINES_PER_PERSON = 3;

/** The lines about one kind of event since `since`, each with the people that it names or counts. */
interface LineGroup {
  readonly since: number;
  readonly entries: readonly { readonly line: PublicLine; readonly people: readonly Nickname[] }[];
}

const lineGroups = perOwner<RoomState, Map<string, LineGroup>>(() => new Map());

/**
 * Adds a line about something that anybody can do repeatedly or under many names, without letting it flood
 * the chat. Within five minutes, there are at most `maxLines` separate lines, and a few for each person.
 * After that, a new line replaces the last one (or the last one about that person) and also counts the
 * people from it.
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
