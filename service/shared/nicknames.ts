// They take no room on the screen; only a blank in braille calls itself a letter.
const INVISIBLE = /[\p{Default_Ignorable_Code_Point}\u2800]/gu;

/** The same for all nicknames that people cannot tell apart, "" where there is nothing to see. */
export function nicknameKey(nickname: string): string {
  const seen = nickname.normalize('NFKC').replace(INVISIBLE, '');
  return seen.replace(/\s+/g, ' ').trim().toLowerCase();
}

export const sameNickname = (a: string, b: string) => nicknameKey(a) === nicknameKey(b);
