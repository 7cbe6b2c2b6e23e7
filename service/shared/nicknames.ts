// Characters that are invisible or only stretch a word. Unicode doesn't list the braille blank
// (U+2800) as invisible.
const INVISIBLE = /[\p{Default_Ignorable_Code_Point}\u2800\u0640]/gu;

/** Maps letters from other keyboards and scripts to the usual letters that look the same. */
const HOMOGLYPHS = new Map(
  [
    ['ىیکہھەۃ', 'ييكهههة'],
    ['авекмнорстухіјѕ', 'abekmhopctyxijs'],
    ['αβεζηικμνορτυχ', 'abezhikmnoptyx'],
  ].flatMap(([lookalikes = '', letters = '']) =>
    [...lookalikes].map((letter, i) => [letter, letters[i]!]),
  ),
);

/**
 * Returns the same key for all nicknames that people can't tell apart, or
 * "" if nothing in the nickname is visible.
 */
export function nicknameKey(nickname: string): string {
  const visible = nickname.normalize('NFKC').replace(INVISIBLE, '');
  const letters = visible.replace(/\s+/g, ' ').trim().toLowerCase();
  return [...letters].map((letter) => HOMOGLYPHS.get(letter) ?? letter).join('');
}

export const isSameNickname = (a: string, b: string) => nicknameKey(a) === nicknameKey(b);
