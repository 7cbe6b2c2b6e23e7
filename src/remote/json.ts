import { parseJson } from '../platform/bigint_json';
import { stripBidiControls } from '../text/bidi';

/** Marks that turn letters around, as they are or as JSON can write them. */
const TURNING = /[\u202a-\u202e\u2066-\u2069]|\\u20(2[a-e]|6[6-9])/i;

/** Of profiles, the name is a number, too. */
const NAME = /nick|name$|^(actor|S06)$/i;

/** Reads what servers tell. In people's names nothing turns letters around. */
export function readJson(text: string): unknown {
  return parseJson(text, TURNING.test(text) ? withPlainName : undefined);
}

/** A name that is nothing but marks stays one. */
function withPlainName(key: string, value: unknown): unknown {
  return typeof value === 'string' && NAME.test(key) ? stripBidiControls(value) || value : value;
}
