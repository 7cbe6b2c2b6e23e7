import { attributesOf, decodeEntities, htmlPieces } from './html_pieces';

const SMILE_CODE = /:\d{1,3}\./g;

/** What an image says in plain text: its own words, or the code of a classic smile. */
function imageText(attributes: string): string {
  const values = attributesOf(attributes);
  const words = values.get('alt') || values.get('data-code');
  if (words) return ` ${words} `;
  const smile = /smil0*(\d{1,3})\.png/i.exec(attributes);
  return smile ? ` :${smile[1]}. ` : '';
}

function plainText(html: string, keepSmiles: boolean): string {
  let text = '';
  for (const piece of htmlPieces(html)) {
    if ('text' in piece) text += piece.text;
    else if (piece.tag === 'br' || (piece.tag === 'p' && piece.closing)) text += '\n';
    else if (piece.tag === 'img' && keepSmiles) text += imageText(piece.attributes);
  }
  // A code never sticks to the words around it.
  if (keepSmiles) text = text.replace(SMILE_CODE, ' $& ');
  return decodeEntities(text)
    .split('\n')
    .map((line) => line.trim())
    .join('\n')
    .trim()
    .replace(/[ \t]+/g, ' ');
}

/** Operations on the texts of chat lines, which are small pieces of HTML. */
export const Functions = {
  /** The line as plain text, with classic smiles as their codes (":7."). */
  removeHtmlKeepingClassicEmojis: (html: string): string => plainText(html, true),

  /** The line as plain text, without its images. */
  removeHtml: (html: string): string => plainText(html, false),

  /** The code of the line's first classic smile, "" when it has none. */
  firstClassicSmileCode: (html: string): string =>
    plainText(html, true).match(SMILE_CODE)?.[0] ?? '',

  /** Cuts one space, not more, from each end. */
  method: (text: string): string => text.replace(/ $/, '').replace(/^ /, ''),
};

/** As a comparison or a preview needs it: plain text on one line. */
export function plainLine(html: string): string {
  return Functions.removeHtmlKeepingClassicEmojis(html).replace(/\s+/g, ' ').trim();
}
