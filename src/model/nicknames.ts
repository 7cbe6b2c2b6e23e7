/** A nickname as names are compared: neither letter case nor how wide a gap is tells people apart. */
export function normNick(nickname: string): string {
  return nickname.trim().replace(/\s+/g, ' ').toLowerCase();
}

/** Whether both name the same person; nobody is called "". */
export function sameNick(one: string, other: string): boolean {
  const nick = normNick(one);
  return nick !== '' && nick === normNick(other);
}
