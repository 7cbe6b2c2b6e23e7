// They take no room on the screen, or only stretch a word; only a blank in braille calls itself a letter.
const UNSEEN = /[\p{Default_Ignorable_Code_Point}\u2800\u0640]/gu;

/** Letters of other keyboards and scripts, and the usual ones that they look like. */
const TWINS = new Map(
  [
    ['ىیکہھەۃ', 'ييكهههة'],
    ['авекмнорстухіјѕ', 'abekmhopctyxijs'],
    ['αβεζηικμνορτυχ', 'abezhikmnoptyx'],
  ].flatMap(([other = '', usual = '']) => [...other].map((letter, i) => [letter, usual[i]!])),
);

/** The same for all nicknames that people cannot tell apart, "" where there is nothing to see. */
export function nicknameKey(nickname: string): string {
  const seen = nickname.normalize('NFKC').replace(UNSEEN, '');
  const letters = seen.replace(/\s+/g, ' ').trim().toLowerCase();
  return [...letters].map((letter) => TWINS.get(letter) ?? letter).join('');
}

export const sameNickname = (a: string, b: string) => nicknameKey(a) === nicknameKey(b);
