import { tryDecodeUri } from './decode_uri';
import { decodeEntities } from './html_tokenizer';

/** What a room says of itself. Older clients stored such texts encoded twice. */
export function roomLabel(text: string): string {
  return readLabel(readLabel(text));
}

/** Where texts are parts of addresses, this stands for a blank; no text begins or ends with one, or has two. */
const PLUS_FOR_SPACE = /(?<=[^+])\+(?=[^+])/g;

/** A text that was a part of an address, with HTML inside. */
export function readLabel(text: string): string {
  return decodeEntities(
    tryDecodeUri(text.includes(' ') ? text : text.replace(PLUS_FOR_SPACE, ' ')),
  ).trim();
}
