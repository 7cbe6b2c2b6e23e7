import { isPlainArabic } from '../model/nicknames';
import { stripBidiControls } from './bidi';
import { attributesOf, decodeEntities, tokenizeHtml } from './html_tokenizer';
import { isAnimatedSmile, SMILE_CODES } from './smiles';

/** The text that replaces an image: its alt text or, for a smile, its code. */
function imageText(attributes: string): string {
  const values = attributesOf(attributes);
  const altText = values.get('alt') || values.get('data-code');
  if (altText) return ` ${altText} `;
  const smile = /smil0*(\d{1,3})\.png/i.exec(attributes);
  return smile ? ` :${smile[1]}. ` : '';
}

/** The text of a line, with its original whitespace. */
function extractText(html: string, keepSmiles: boolean): string {
  let text = '';
  for (const piece of tokenizeHtml(html)) {
    if ('text' in piece) text += piece.text;
    else if (piece.tag === 'br' || (piece.tag === 'p' && piece.closing)) text += '\n';
    else if (piece.tag === 'img' && keepSmiles) text += imageText(piece.attributes);
  }
  // Separates smile codes from the words around them.
  if (keepSmiles) text = text.replace(SMILE_CODES, ' $& ');
  return decodeEntities(text);
}

function readText(html: string, keepSmiles: boolean): string {
  return extractText(html, keepSmiles)
    .split('\n')
    .map((line) => line.trim())
    .join('\n')
    .trim()
    .replace(/[ \t]+/g, ' ');
}

/** The plain text of a line, with smiles as codes such as ":7.". */
export function plainTextWithSmiles(html: string): string {
  return readText(html, true);
}

/** The plain text of a line, without its images. */
export function plainText(html: string): string {
  return readText(html, false);
}

/**
 * The first smile code in a line, such as ":7."; "" if there is none or its smile is animated. Emoticons
 * such as ":)" don't count.
 */
export function firstSmileCode(html: string): string {
  const code = plainTextWithSmiles(html).match(SMILE_CODES)?.[0] ?? '';
  return isAnimatedSmile(Number(code.slice(1, -1))) ? '' : code;
}

/** The plain text in a single line, for comparisons and previews. */
export function plainTextLine(html: string): string {
  return extractText(html, true).replace(/\s+/g, ' ').trim();
}

/** A nickname without line breaks, repeated spaces and direction marks. */
export function plainNick(name: string): string {
  if (isPlainArabic(name)) return name;
  return stripBidiControls(name).replace(/\s+/g, ' ').trim();
}

/**
 * Splits text at the given names, where they occur as whole words, so that they can be highlighted.
 * In the result, the elements with odd indexes are the names.
 */
export function splitAtNames(text: string, names: readonly string[]): readonly string[] {
  const longestFirst = names.filter((name) => name !== '').sort((a, b) => b.length - a.length);
  if (longestFirst.length === 0) return [text];
  return text.split(new RegExp(`(${longestFirst.map(wholeWordPattern).join('|')})`, 'u'));
}

/** Returns a pattern that finds the name as a whole word, ignoring case. */
export function patternOfName(name: string): RegExp {
  return name.trim() === '' ? /(?!)/ : new RegExp(wholeWordPattern(name), 'iu');
}

function wholeWordPattern(name: string): string {
  const pattern = name.trim().split(/\s+/).map(escapeForRegExp).join('\\s+');
  return `(?<![\\p{L}\\p{N}])${pattern}(?![\\p{L}\\p{N}])`;
}

function escapeForRegExp(name: string): string {
  return name.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
}
