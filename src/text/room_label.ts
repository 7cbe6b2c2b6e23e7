import { decoded } from './decoded';
import { decodeEntities } from './html_pieces';

/** What a room says of itself. Older clients stored such texts encoded twice. */
export function roomLabel(text: string): string {
  return readLabel(readLabel(text));
}

/** A text that was a part of an address, with HTML inside. There a "+" is a blank, so one beside a blank is itself. */
export function readLabel(text: string): string {
  return decodeEntities(decoded(text.includes(' ') ? text : text.replaceAll('+', ' '))).trim();
}
