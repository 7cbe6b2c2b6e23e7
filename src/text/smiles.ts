import { withoutTags } from './html_tokenizer';
import { letters } from './letters';

/** A classic smile, with the characters that somebody typed for it. */
export interface Smile {
  readonly smile: number;
  readonly text: string;
}

const LAST_SMILE = 288;
const FIRST_ANIMATED = 193;

const EMOTICONS: ReadonlyMap<string, number> = new Map([
  [':))', 203],
  [':((', 122],
  [':>)', 218],
  [':@.', 218],
  [':-*', 217],
  [':!!', 211],
  [':4u', 210],
  [':)', 193],
  [';)', 207],
  [':(', 194],
  [':>', 219],
  [':$', 240],
  [':O', 226],
  [':P', 234],
  [':X', 199],
  ['♥', 97],
]);

/** A code, unless it ends a time or a verse, such as "10:30." or "2:255." */
const CODE = String.raw`(?<!(?<!\p{N})\p{N}{1,3}(?=:\d\d)):\d{1,3}\.`;
export const SMILE_CODES = new RegExp(CODE, 'gu');
const LAST_CODE = new RegExp(`${CODE}$`, 'u');

// The longer ones stand first in the table, so that ":))" is not ":)" and a bracket. "Status:OK" has none, nor has
// "cost:$5".
const EMOTICON = [...EMOTICONS.keys()]
  .map((text) => text.replace(/[$()*.]/g, '\\$&').replace(/[\p{L}$]$/u, '$&(?![\\p{L}\\p{N}])'))
  .join('|');

const SMILES = new RegExp(`${CODE}|${EMOTICON}`, 'gu');

export function isSmile(id: number): boolean {
  return id >= 1 && id <= LAST_SMILE;
}

export function isAnimatedSmile(id: number): boolean {
  return id >= FIRST_ANIMATED;
}

/** The picture of a smile, a path such as "assets/images/smiles/smil07.png". */
export function smilePath(id: number): string {
  const kind = isAnimatedSmile(id) ? 'gif' : 'png';
  return `assets/images/smiles/smil${String(id).padStart(2, '0')}.${kind}`;
}

/**
 * Other phones take a code for a smile also right behind a word. In the text as it goes out none does so
 * with what was typed there, such as "Total:25." or "10:30."; the codes of picked smiles stay.
 */
export function withTypedNumbers(text: string, picked: readonly number[] = []): string {
  return text.replace(/(?<=[\p{L}\p{M}\p{N}]):(\d{1,3})\./gu, (code, number) =>
    picked.includes(Number(number)) ? code : `:\u200c${number}.`,
  );
}

/** What somebody typed into a field without pictures, as it goes out to phones that read it as HTML. */
export function plainWords(text: string): string {
  return withoutTags(withTypedNumbers(text));
}

/** The code that a text ends with, "" for none. */
export function finalSmileCode(text: string): string {
  return LAST_CODE.exec(text)?.[0] ?? '';
}

/** Cuts a text into its smiles, typed as codes (":7.") or as emoticons, and what stands between. */
export function* splitSmiles(text: string): Generator<string | Smile> {
  let start = 0;
  for (const { 0: typed, index } of text.matchAll(SMILES)) {
    const smile = EMOTICONS.get(typed) ?? Number(typed.slice(1, -1));
    // Nor is ":05." one: no code begins with a nought.
    if (!isSmile(smile) || typed.startsWith(':0')) continue;
    if (start < index) yield text.slice(start, index);
    yield { smile, text: typed };
    start = index + typed.length;
  }
  if (start < text.length) yield text.slice(start);
}

/** At most so many characters of a text, without a part of a smile or of a sign at the end. */
export function beginningOf(text: string, length: number): string {
  let beginning = '';
  for (const piece of splitSmiles(text)) {
    const remaining = length - beginning.length;
    const isText = typeof piece === 'string';
    const pieceText = isText ? piece : piece.text;
    if (pieceText.length > remaining) {
      const end = isText ? letters.segment(piece).containing(remaining)?.index : 0;
      return beginning + pieceText.slice(0, end);
    }
    beginning += pieceText;
  }
  return beginning;
}
