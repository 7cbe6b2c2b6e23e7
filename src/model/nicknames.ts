/** A nickname as names are compared: neither letter case nor how wide a gap is tells people apart. */
export function normNick(nickname: string): string {
  return nickname.trim().replace(/\s+/g, ' ').toLowerCase();
}

/** Whether both name the same person; nobody is called "". */
export function sameNick(one: string, other: string): boolean {
  const nick = normNick(one);
  return nick !== '' && nick === normNick(other);
}

/**
 * Whether a server may let somebody in under the one name who typed the other: to most of them neither signs
 * that nobody sees nor the forms of a letter, such as wide ones, make another name.
 */
export function opensSameName(typed: string, name: string): boolean {
  const nick = entered(typed);
  return nick !== '' && nick === entered(name);
}

function entered(nickname: string): string {
  const seen = nickname.normalize('NFKC').replace(/[\p{Default_Ignorable_Code_Point}\u2800]/gu, '');
  return normNick(seen.replace(/\p{Cc}/gu, ' '));
}
