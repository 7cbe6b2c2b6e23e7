import type { Member } from '../../../model/members';
import { folded } from '../../../model/nicknames';
import { rankLabel } from '../../../session/members/ranks';
import { perOwner } from '../../../session/per_owner';
import { searchKey } from '../../../text/search_key';

/** The members as the list shows them: who is on the mic, who waits for it, and all others. */
export function displayOrder(members: readonly Member[]): readonly Member[] {
  const people = withoutStaleDuplicates(members);
  const atMic = people.filter(isAtMic);
  if (atMic.length === 0) return people;
  // The other holders come before the active speaker, then the queue.
  atMic.sort((one, other) => one.micPlace - other.micPlace);
  return [...atMic, ...people.filter((member) => !isAtMic(member))];
}

/** The members in whose name, number, status or rank the text is found. */
export function matching(members: readonly Member[], text: string): readonly Member[] {
  const query = searchKey(text);
  if (query === '') return members;
  return members.filter((member) => searchKeyOf(member).includes(query));
}

/** Of a thousand members, nearly all are the same at the next letter that is typed. */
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
 * Who comes back as a guest is there twice for a while; only the newer one is them. What the server writes tells them
 * from a guest who is called like one of the staff.
 */
function withoutStaleDuplicates(members: readonly Member[]): readonly Member[] {
  const newest = new Map(members.map((member) => [folded(member.writtenName), member]));
  return members.filter((member) => {
    const key = folded(member.writtenName);
    return key === '' || newest.get(key) === member;
  });
}

function isAtMic({ micPlace }: Member): boolean {
  return micPlace === -1 || micPlace >= 1;
}
