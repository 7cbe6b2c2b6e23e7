import { isRegistered } from './people';

/** A nickname as names are compared: neither letter case nor how wide a gap is tells people apart. */
export function normNick(nickname: string): string {
  return nickname.trim().replace(/\s+/g, ' ').toLowerCase();
}

/** With the HTML around it. */
const LONGEST_ADORNED = 300;

/**
 * Some servers write a name as HTML, such as with its colour, where others have the name alone. They put it between
 * tags: what stands beside a name belongs to it, lest somebody looks like somebody else.
 */
export function unadorned(nickname: string): string {
  const isAdorned =
    nickname.length <= LONGEST_ADORNED && /^\s*<[a-z][^<>]*>.*<\/[a-z]+>\s*$/is.test(nickname);
  if (!isAdorned) return nickname;
  const text = nickname.replace(/<\/?[a-z][^<>]*>|&nbsp;/gi, ' ').replace(/\s+/g, ' ');
  return text.trim() || nickname;
}

/** No server allows a longer one, but other clients write what they like into a quote. */
const LONGEST = 60;

/** More of them, one over the other, would reach into what stands above or below the name. */
const TOWER = /(?<=\p{Mn}{3})\p{Mn}+/gu;

/**
 * A nickname as people see it: a letter bears few marks, and those of its own script alone. Most phones leave out
 * those of another one, or draw them where nobody notices: a guest would look like somebody else to some, and not
 * to all.
 */
export function shownNick(nickname: string): string {
  return nickname
    .slice(0, LONGEST)
    .replace(TOWER, '')
    .replace(/(?<=\p{sc=Arab})\p{M}+/gu, (marks) => marks.replace(/\P{scx=Arab}/gu, ''))
    .replace(/(?<=\p{sc=Latn})\p{M}+/gu, (marks) =>
      marks.replace(/[^\p{scx=Latn}\p{scx=Zinh}]/gu, ''),
    );
}

/** As `shownNick`, of a known person. Guests have written theirs themselves, whatever it looks like. */
export function shownNameOf({
  nameId,
  nickname,
}: {
  readonly nameId: number;
  readonly nickname: string;
}): string {
  const isGuest = nameId > 0 && !isRegistered(nameId);
  return shownNick(isGuest ? nickname : unadorned(nickname));
}

/** Whether both name the same person; nobody is called "". */
export function sameNick(one: string, other: string): boolean {
  const nick = normNick(one);
  return nick !== '' && nick === normNick(other);
}

/**
 * Whether servers may take both for one name: to most of them neither signs that nobody sees nor the forms of a
 * letter, such as wide ones, make another.
 */
export function sameToServers(one: string, other: string): boolean {
  const name = asServersRead(one);
  return name !== '' && name === asServersRead(other);
}

function asServersRead(nickname: string): string {
  const seen = nickname.normalize('NFKC').replace(/[\p{Default_Ignorable_Code_Point}\u2800]/gu, '');
  return normNick(seen.replace(/\p{Cc}/gu, ' '));
}
