import type { Member } from '../../../model/members';
import { normalizeForComparison } from '../../../model/nicknames';
import { rankLabel } from '../../../session/members/ranks';
import { perOwner } from '../../../session/per_owner';
import { searchKey } from '../../../text/search_key';

/** Sorts the members for the list: those on the mic first, then the queue for the mic, then everybody else. */
export function sortForDisplay(members: readonly Member[]): readonly Member[] {
  const people = withoutStaleDuplicates(members);
  const atMic = people.filter(isAtMic);
  if (atMic.length === 0) return people;
  // Sorted by `micPlace`: first the other holders (-1), then the active speaker (1), then the queue.
  atMic.sort((one, other) => one.micPlace - other.micPlace);
  return [...atMic, ...people.filter((member) => !isAtMic(member))];
}

/** The members whose name, id, status or rank contains the text. */
export function searchMembers(members: readonly Member[], text: string): readonly Member[] {
  const query = searchKey(text);
  if (query === '') return members;
  return members.filter((member) => searchKeyOf(member).includes(query));
}

/** Caches the search keys, since hardly any of a thousand members change between two keystrokes. */
const cachedSearchKey = perOwner<Member, { text: string; key: string }>(() => ({
  text: '',
  key: '',
}));

function searchKeyOf(member: Member): string {
  const { nickname, nameId, statusText } = member;
  const text = `${nickname} ${nameId} ${statusText} ${rankLabel(member)}`;
  const last = cachedSearchKey(member);
  if (last.text !== text) Object.assign(last, { text, key: searchKey(text) });
  return last.key;
}

/**
 * Removes the outdated entries of guests who have just reconnected. The server lists these guests
 * twice for a while, and only the newer entry is valid. Compares the names as the server writes
 * them, because these differ between a staff member and a guest with the same nickname.
 */
function withoutStaleDuplicates(members: readonly Member[]): readonly Member[] {
  const newest = new Map(
    members.map((member) => [normalizeForComparison(member.writtenName), member]),
  );
  return members.filter((member) => {
    const key = normalizeForComparison(member.writtenName);
    return key === '' || newest.get(key) === member;
  });
}

function isAtMic({ micPlace }: Member): boolean {
  return micPlace === -1 || micPlace >= 1;
}
