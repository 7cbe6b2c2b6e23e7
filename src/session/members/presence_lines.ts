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
 * How many arrivals, and how many departures, get separate lines within a few minutes. In rooms where
 * more people come and go, nobody reads about each of them.
 */
const MAX_LINES = 10;

const recentLines = perOwner<RoomState, RecentKeys<string>>(() => new RecentKeys());

/**
 * Adds a line about an arrival or a departure, once, even if several messages report it. Some of
 * them have only the name. `rank` is for people who were in no member list yet.
 */
export function appendPresenceLine(kind: Kind, person: Person, rank = 0): void {
  const { nickname: actor } = person;
  // In the server's sentences there are spaces around smiles. What looks like HTML is a part of the name.
  const keyFor = (what: Kind) => `${what} ${plainTextLine(escapeHtml(actor)).toLowerCase()}`;
  const recent = recentLines(model.room);
  if (recent.isRepeated(keyFor(kind), REPEAT_MS)) return;
  // The opposite event is always news, however soon it follows: the last line must be true.
  recent.forget(keyFor(kind === 'arrival' ? 'departure' : 'arrival'));
  const group = rank >= ADMIN_RANK || isNotable(person) ? `${kind} ${actor}` : kind;
  appendGroupedLine(group, actor, MAX_LINES, ({ length: others }) => ({ kind, actor, others }));
}

/**
 * Whether the person gets lines of their own even if many people come and go: staff, and people
 * whom the user knows.
 */
function isNotable(person: Person): boolean {
  const member = lastKnownMember(person);
  return member !== undefined && (member.rank >= ADMIN_RANK || isKnownPerson(member));
}
