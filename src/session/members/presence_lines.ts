import type { PresenceLine } from '../../model/lines';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { escapeHtml } from '../../text/html_tokenizer';
import { plainLine } from '../../text/plain_text';
import { appendGroupedLine } from '../grouped_lines';
import type { Person } from '../member_reader';
import { perOwner } from '../per_owner';
import { RecentKeys } from '../recent_keys';
import { isAcquaintance } from './alert_rate_limit';
import { lastSeen } from './peers';
import { ADMIN_RANK } from './rights';

type Kind = PresenceLine['kind'];

/** The server may write who comes into the chat itself, and a list then confirm it only many seconds later. */
const REPEAT_MS = 15_000;

/** More than that come or leave at a time only in rooms where nobody reads of each. */
const MAX_LINES = 10;

const recentLines = perOwner<RoomState, RecentKeys<string>>(() => new RecentKeys());

/** Tells who came or left, once, whoever says so. Some know only the name; `rank` is that of whom no list had yet. */
export function appendPresenceLine(kind: Kind, person: Person, rank = 0): void {
  const { nickname: actor } = person;
  // Sentences have blanks around smiles. What looks like HTML is a part of the name.
  const keyFor = (what: Kind) => `${what} ${plainLine(escapeHtml(actor)).toLowerCase()}`;
  const recent = recentLines(model.room);
  if (recent.isRepeated(keyFor(kind), REPEAT_MS)) return;
  // However soon they turn round, that is news: the last word must hold.
  recent.forget(keyFor(kind === 'arrival' ? 'departure' : 'arrival'));
  const group = rank >= ADMIN_RANK || isNotable(person) ? `${kind} ${actor}` : kind;
  appendGroupedLine(group, actor, MAX_LINES, ({ length: others }) => ({ kind, actor, others }));
}

/** For whom the user looks out also where many come and go. */
function isNotable(person: Person): boolean {
  const member = lastSeen(person);
  return member !== undefined && (member.rank >= ADMIN_RANK || isAcquaintance(member));
}
