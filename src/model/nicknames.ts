declare global {
  /** What a name has that was read. `read_names.d.ts` says it, to all but tests: they write names as people read them. */
  interface ReadName {}
}

/**
 * Somebody's name as people read it: `text/read_nickname` makes it of what a server wrote, where that comes in. Nothing
 * else is shown or compared.
 */
export type Nickname = string & ReadName;

/** A name that nobody has to read: typed on this device, read before, or words that stand for one. */
export function asNickname(text: string): Nickname {
  return text as Nickname;
}

/** What somebody is called of whom servers may tell the id alone; "" for nobody. */
export function nameOrId(nickname: Nickname | undefined, nameId: number): Nickname {
  return nickname || asNickname(nameId > 0 ? `#${nameId}` : '');
}

/** Somebody's name in a record that the user can act on. */
export interface Named {
  readonly nickname: Nickname;
  /** As the server writes it, which goes by that where it is told whom something is about. */
  readonly writtenName: string;
}

/** A text as names are compared: neither letter case nor how wide a gap is tells them apart. */
export function folded(text: string): string {
  return text.trim().replace(/\s+/g, ' ').toLowerCase();
}

export const normNick = (nickname: Nickname): string => folded(nickname);

/** No server allows a longer one, but other clients write what they like into a quote. */
const MAX_LENGTH = 60;

/** More of them, one over the other, would reach into what stands above or below the name. */
const EXCESS_MARKS = /(?<=\p{Mn}{3})\p{Mn}+/gu;

/**
 * A nickname as people see it: a letter bears few marks, and those of its own script alone. Most phones leave out
 * those of another one, or draw them where nobody notices: a guest would look like somebody else to some, and not
 * to all.
 */
export function shownNick(nickname: Nickname, nameId = 0): string {
  return nameOrId(nickname, nameId)
    .slice(0, MAX_LENGTH)
    .replace(EXCESS_MARKS, '')
    .replace(/(?<=\p{sc=Arab})\p{M}+/gu, (marks) => marks.replace(/\P{scx=Arab}/gu, ''))
    .replace(/(?<=\p{sc=Latn})\p{M}+/gu, (marks) =>
      marks.replace(/[^\p{scx=Latn}\p{scx=Zinh}]/gu, ''),
    );
}

/** Whether both name the same person; nobody is called "". */
export function sameNick(one: Nickname, other: Nickname): boolean {
  const nick = normNick(one);
  return nick !== '' && nick === normNick(other);
}

/**
 * Whether servers may take both for one name: to most of them neither signs that nobody sees nor the forms of a
 * letter, such as wide ones, make another.
 */
export function sameToServers(one: string, other: string): boolean {
  const name = normalizeLikeServers(one);
  return name !== '' && name === normalizeLikeServers(other);
}

function normalizeLikeServers(nickname: string): string {
  const visible = nickname
    .normalize('NFKC')
    .replace(/[\p{Default_Ignorable_Code_Point}\u2800]/gu, '');
  return folded(visible.replace(/\p{Cc}/gu, ' '));
}
