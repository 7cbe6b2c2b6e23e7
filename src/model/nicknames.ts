declare global {
  /**
   * Marks a decoded name. `decoded_names.d.ts` adds a field that makes the compiler enforce the
   * mark, except in tests, which use plain strings.
   */
  interface DecodedName {}
}

/**
 * A person's name as it should be displayed. `text/decode_nickname` decodes names as soon as they
 * arrive from the server. Only decoded names may be displayed or compared.
 */
export type Nickname = string & DecodedName;

/**
 * Marks a string as a name that needs no decoding: it was typed on this device or decoded before,
 * or is a placeholder.
 */
export function asNickname(text: string): Nickname {
  return text as Nickname;
}

/** The nickname, or "#id" if the server sent only an id; "" for nobody. */
export function nameOrId(nickname: Nickname | undefined, nameId: number): Nickname {
  return nickname || asNickname(nameId > 0 ? `#${nameId}` : '');
}

/** The name of a person whom the user can act on, such as a member or a newcomer at the door. */
export interface Named {
  readonly nickname: Nickname;
  /** The name as the server writes it. Some requests identify people by it. */
  readonly writtenName: string;
}

const PLAIN_ARABIC = /^[\d\u0600-\u06ff]+(?: [\d\u0600-\u06ff]+)*$/;

/**
 * A quick test that most names pass: they consist of Arabic words and numbers with single spaces between
 * them, and therefore need no normalization.
 */
export const isPlainArabic = (text: string): boolean => PLAIN_ARABIC.test(text);

/** Normalizes a name for comparisons, which ignore case and repeated spaces. */
export function normalizeForComparison(text: string): string {
  if (isPlainArabic(text)) return text;
  return text.trim().replace(/\s+/g, ' ').toLowerCase();
}

export const normNick = (nickname: Nickname): string => normalizeForComparison(nickname);

/** In characters. No server allows longer names, but other clients can send any text as the name in a quote. */
const MAX_LENGTH = 60;

/** More than three marks stacked on a letter would overlap the text above or below the name. */
const EXCESS_MARKS = /(?<=\p{Mn}{3})\p{Mn}+/gu;

/**
 * Prepares a nickname for display. Removes excess marks from its letters, and marks that belong to
 * another script. Most phones hide those marks or draw them barely visibly, so a guest could pass
 * for somebody else.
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
  return one.trim() !== '' && (one === other || normNick(one) === normNick(other));
}

/**
 * Whether servers may treat both names as the same one. Most servers ignore invisible characters
 * and variants of a letter, such as full-width letters.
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
