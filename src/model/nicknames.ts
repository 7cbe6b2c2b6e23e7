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
