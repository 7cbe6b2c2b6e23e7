import { escapeTags } from './html_tokenizer';
import { letterSegmenter } from './letter_segmenter';

/** A smile's number, and the text that was typed for it. */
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

/** Matches smile codes such as ":7.", but not the end of a time or verse number, such as "10:30." or "2:255." */
const CODE = String.raw`(?<!(?<!\p{N})\p{N}{1,3}(?=:\d\d)):\d{1,3}\.`;
export const SMILE_CODES = new RegExp(CODE, 'gu');
const LAST_CODE = new RegExp(`${CODE}$`, 'u');

// Longer emoticons come first in the table, so that ":))" isn't read as ":)" and a bracket. Those
// that end with a letter or "$" don't match within a word, as in "Status:OK" or "cost:$5".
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

/** The path of a smile's image, such as "assets/images/smiles/smil07.png". */
export function smilePath(id: number): string {
  const kind = isAnimatedSmile(id) ? 'gif' : 'png';
  return `assets/images/smiles/smil${String(id).padStart(2, '0')}.${kind}`;
}

/**
 * Smile codes are recognized even directly after a word, and by other clients even in a time. If typed
 * text only looks like a smile code, as in "Total:25." or "10:30.", this breaks it up with an invisible
 * character. The codes of smiles picked from the panel stay unchanged.
 */
export function breakUpTypedCodes(text: string, picked: readonly number[] = []): string {
  return text.replace(/(?<=[\p{L}\p{M}\p{N}]):(\d{1,3})\./gu, (code, number) =>
    picked.includes(Number(number)) ? code : `:\u200c${number}.`,
  );
}

/**
 * Prepares text for clients that interpret it as HTML. For text from fields in which users can't
 * insert smiles.
 */
export function toOutgoingText(text: string): string {
  return escapeTags(breakUpTypedCodes(text));
}

/** The smile code at the end of a text; "" if there is none. */
export function finalSmileCode(text: string): string {
  return LAST_CODE.exec(text)?.[0] ?? '';
}

/** Splits text into smiles, typed as codes (":7.") or emoticons, and the text between them. */
export function* splitSmiles(text: string): Generator<string | Smile> {
  let start = 0;
  for (const { 0: typed, index } of text.matchAll(SMILES)) {
    const smile = EMOTICONS.get(typed) ?? Number(typed.slice(1, -1));
    // Codes have no leading zeros, so ":05." isn't a smile.
    if (!isSmile(smile) || typed.startsWith(':0')) continue;
    if (start < index) yield text.slice(start, index);
    yield { smile, text: typed };
    start = index + typed.length;
  }
  if (start < text.length) yield text.slice(start);
}

/** Returns at most the first `length` characters, without splitting a smile, or a letter from its marks. */
export function truncateText(text: string, length: number): string {
  let beginning = '';
  for (const piece of splitSmiles(text)) {
    const remaining = length - beginning.length;
    const isText = typeof piece === 'string';
    const pieceText = isText ? piece : piece.text;
    if (pieceText.length > remaining) {
      const end = isText ? letterSegmenter.segment(piece).containing(remaining)?.index : 0;
      return beginning + pieceText.slice(0, end);
    }
    beginning += pieceText;
  }
  return beginning;
}
