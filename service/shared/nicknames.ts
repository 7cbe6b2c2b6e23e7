// They take no room on the screen, or only stretch a word; only a blank in braille calls itself a letter.
const INVISIBLE = /[\p{Default_Ignorable_Code_Point}\u2800\u0640]/gu;

/** Letters of other keyboards and scripts, and the usual ones that they look like. */
const HOMOGLYPHS = new Map(
  [
    ['ىیکہھەۃ', 'ييكهههة'],
    ['авекмнорстухіјѕ', 'abekmhopctyxijs'],
    ['αβεζηικμνορτυχ', 'abezhikmnoptyx'],
  ].flatMap(([lookalikes = '', letters = '']) =>
    [...lookalikes].map((letter, i) => [letter, letters[i]!]),
  ),
);

/** The same for all nicknames that people cannot tell apart, "" where there is nothing to see. */
export function nicknameKey(nickname: string): string {
  const visible = nickname.normalize('NFKC').replace(INVISIBLE, '');
  const letters = visible.replace(/\s+/g, ' ').trim().toLowerCase();
  return [...letters].map((letter) => HOMOGLYPHS.get(letter) ?? letter).join('');
}

export const sameNickname = (a: string, b: string) => nicknameKey(a) === nicknameKey(b);
