import type { MemberRow } from '../../../model/members';
import { integerOf } from '../../../text/lenient';
import { roleLabel } from './roles';

/** The members as the list shows them: who is on the mic, who waits for it, and all others. */
export function displayOrder(rows: readonly MemberRow[]): readonly MemberRow[] {
  const people = withoutGhosts(rows);
  const atMic = people.filter((row) => micPlace(row) !== null);
  if (atMic.length === 0) return people;
  atMic.sort((one, other) => micPlace(one)! - micPlace(other)!);
  return [...atMic, ...people.filter((row) => micPlace(row) === null)];
}

/** The members in whose name, number, status or role the text is found. */
export function matching(rows: readonly MemberRow[], text: string): readonly MemberRow[] {
  const query = text.trim().toLowerCase();
  if (query === '') return rows;
  return rows.filter(({ USnickname, USnameId, UStx_state, UStype }) =>
    `${USnickname} ${USnameId} ${UStx_state} ${roleLabel(UStype)}`.toLowerCase().includes(query),
  );
}

/** Who comes back as a guest is there twice for a while; only the newer row is them. */
function withoutGhosts(rows: readonly MemberRow[]): readonly MemberRow[] {
  const newest = new Map(rows.map((row) => [nickKey(row.USnickname), row]));
  return rows.filter((row) => {
    const key = nickKey(row.USnickname);
    return key === '' || newest.get(key) === row;
  });
}

function nickKey(nickname: string): string {
  return nickname.trim().toLowerCase().replace(/\s+/g, ' ');
}

/** The other holders come before the active speaker, then the queue; null for everybody else. */
function micPlace({ USmic }: MemberRow): number | null {
  if (USmic === '0') return null;
  const place = integerOf(USmic);
  return place === -1 || place >= 1 ? place : null;
}
