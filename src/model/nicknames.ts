/** A nickname as names are compared: letter case and outer spaces don't tell people apart. */
export function normNick(nickname: string): string {
  return nickname.trim().toLowerCase();
}

/** Whether both name the same person; nobody is called "". */
export function sameNick(one: string, other: string): boolean {
  const nick = normNick(one);
  return nick !== '' && nick === normNick(other);
}
