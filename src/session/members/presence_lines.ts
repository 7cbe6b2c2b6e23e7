import type { PresenceLine } from '../../model/lines';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { escapeHtml } from '../../text/html_tokenizer';
import { plainTextLine } from '../../text/plain_text';
import { appendGroupedLine } from '../grouped_lines';
import type { Person } from '../member_reader';
import { perOwner } from '../per_owner';
import { RecentKeys } from '../recent_keys';
import { isKnownPerson } from './alert_rate_limit';
import { lastKnownMember } from './peers';
import { ADMIN_RANK } from './rights';

type Kind = PresenceLine['kind'];

/** The server may announce an arrival in the chat many seconds before a member list confirms it. */
const REPEAT_MS = 15_000;

/**
 * How many arrivals, and how many departures, get separate lines within a few minutes. Further ones are
 * merged, since nobody reads all of them in a busy room.
 */
const MAX_LINES = 10;

const recentLines = perOwner<RoomState, RecentKeys<string>>(() => new RecentKeys());

/**
 * Adds a line about an arrival or a departure, but only one if several messages report the same event.
 * Some messages contain only the name. `rank` is for people who haven't been in a member list yet.
 */
export function appendPresenceLine(kind: Kind, person: Person, rank = 0): void {
  const { nickname: actor } = person;
  // Normalizes the name, since sentences from the server have spaces around smiles. HTML is escaped because
  // it is part of the name.
  const keyFor = (what: Kind) => `${what} ${plainTextLine(escapeHtml(actor)).toLowerCase()}`;
  const recent = recentLines(model.room);
  if (recent.isRepeated(keyFor(kind), REPEAT_MS)) return;
  // The opposite event always gets a line, however soon it follows, so that the last line is true.
  recent.forget(keyFor(kind === 'arrival' ? 'departure' : 'arrival'));
  const group = rank >= ADMIN_RANK || isNotable(person) ? `${kind} ${actor}` : kind;
  appendGroupedLine(group, actor, MAX_LINES, ({ length: others }) => ({ kind, actor, others }));
}

/**
 * Whether the person gets separate lines even if many people come and go. This applies to staff, and to
 * people whom the user knows.
 */
function isNotable(person: Person): boolean {
  const member = lastKnownMember(person);
  return member !== undefined && (member.rank >= ADMIN_RANK || isKnownPerson(member));
}
