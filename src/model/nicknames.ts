declare global {
  /**
   * Marks a decoded name. `decoded_names.d.ts` adds the field that enforces it, except in tests, which
   * write plain strings.
   */
  interface DecodedName {}
}

/**
 * Somebody's name as people read it. `text/decode_nickname` decodes it from what the server wrote, as
 * soon as it arrives. No other text may be shown or compared as a name.
 */
export type Nickname = string & DecodedName;

/** Marks a text as a name that needs no decoding: typed on this device, decoded before, or a placeholder. */
export function asNickname(text: string): Nickname {
  return text as Nickname;
}

/** The nickname, or "#id" if the server sent only an id; "" for nobody. */
export function nameOrId(nickname: Nickname | undefined, nameId: number): Nickname {
  return nickname || asNickname(nameId > 0 ? `#${nameId}` : '');
}

/** A name in a record of somebody on whom the user can act. */
export interface Named {
  readonly nickname: Nickname;
  /** The name as the server writes it, by which some requests identify people. */
  readonly writtenName: string;
}

/** Normalizes a text for comparing names: ignores letter case and the width of gaps. */
export function normalizeForComparison(text: string): string {
  return text.trim().replace(/\s+/g, ' ').toLowerCase();
}

export const normNick = (nickname: Nickname): string => normalizeForComparison(nickname);

/** No server allows longer names, but other clients can put any text into a quote. */
const MAX_LENGTH = 60;

/** More than three marks stacked on a letter would overlap the text above or below the name. */
const EXCESS_MARKS = /(?<=\p{Mn}{3})\p{Mn}+/gu;

/**
 * A nickname for display. Each letter keeps only a few marks, and only those of its own script:
 * most phones hide marks of other scripts or draw them unnoticeably, so a guest could look like
 * somebody else to some users.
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

/** Whether both names are the same; false for empty names. */
export function isSameNick(one: Nickname, other: Nickname): boolean {
  const nick = normNick(one);
  return nick !== '' && nick === normNick(other);
}

/**
 * Whether servers may treat both as the same name: most ignore invisible characters and variants of
 * a letter, such as full-width ones.
 */
export function isSameForServers(one: string, other: string): boolean {
  const name = normalizeLikeServers(one);
  return name !== '' && name === normalizeLikeServers(other);
}

function normalizeLikeServers(nickname: string): string {
  const visible = nickname
    .normalize('NFKC')
    .replace(/[\p{Default_Ignorable_Code_Point}\u2800]/gu, '');
  return normalizeForComparison(visible.replace(/\p{Cc}/gu, ' '));
}
