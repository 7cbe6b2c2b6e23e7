import { tryDecodeUri } from './decode_uri';
import { decodeEntities } from './html_tokenizer';

/** Decodes a room's name or description. Older clients stored them encoded twice. */
export function decodeRoomLabel(text: string): string {
  return decodeLabel(decodeLabel(text));
}

/** In URL-encoded text a single "+" stands for a space, but not at the beginning or end. */
const PLUS_FOR_SPACE = /(?<=[^+])\+(?=[^+])/g;

/** Decodes text that may be URL-encoded and contain HTML entities. */
export function decodeLabel(text: string): string {
  return decodeEntities(
    tryDecodeUri(text.includes(' ') ? text : text.replace(PLUS_FOR_SPACE, ' ')),
  ).trim();
}
