import { stripBidiControls } from './bidi';
import { attributesOf, decodeEntities, tokenizeHtml } from './html_tokenizer';
import { isAnimatedSmile, SMILE_CODES } from './smiles';

/** What an image says in plain text: its own words, or the code of a classic smile. */
function imageText(attributes: string): string {
  const values = attributesOf(attributes);
  const altText = values.get('alt') || values.get('data-code');
  if (altText) return ` ${altText} `;
  const smile = /smil0*(\d{1,3})\.png/i.exec(attributes);
  return smile ? ` :${smile[1]}. ` : '';
}

/** All that the line says, with the blanks that it was written with. */
function extractText(html: string, keepSmiles: boolean): string {
  let text = '';
  for (const piece of tokenizeHtml(html)) {
    if ('text' in piece) text += piece.text;
    else if (piece.tag === 'br' || (piece.tag === 'p' && piece.closing)) text += '\n';
    else if (piece.tag === 'img' && keepSmiles) text += imageText(piece.attributes);
  }
  // A code never sticks to the words around it.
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

/** The line as plain text, with classic smiles as their codes (":7."). */
export function plainTextWithSmiles(html: string): string {
  return readText(html, true);
}

/** The line as plain text, without its images. */
export function plainText(html: string): string {
  return readText(html, false);
}

/** The code of the line's first classic smile, "" when it has none or that is an animated one. */
export function firstSmileCode(html: string): string {
  const code = plainTextWithSmiles(html).match(SMILE_CODES)?.[0] ?? '';
  return isAnimatedSmile(Number(code.slice(1, -1))) ? '' : code;
}

/** As a comparison or a preview needs it: plain text on one line. */
export function plainLine(html: string): string {
  return extractText(html, true).replace(/\s+/g, ' ').trim();
}

/** A nickname on one line, as written. */
export function plainNick(name: string): string {
  return stripBidiControls(name).replace(/\s+/g, ' ').trim();
}

/** Cuts a text at the names that stand in it as words of their own, so that they can stand out; the odd pieces are the names. */
export function splitAtNames(text: string, names: readonly string[]): readonly string[] {
  const longestFirst = names.filter((name) => name !== '').sort((a, b) => b.length - a.length);
  if (longestFirst.length === 0) return [text];
  return text.split(new RegExp(`(${longestFirst.map(wholeWordPattern).join('|')})`, 'u'));
}

/** Finds the name where it stands in a text as words of its own, in whatever case. */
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
