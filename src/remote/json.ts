import { parseJson } from '../platform/bigint_json';
import { stripBidiControls } from '../text/bidi';

/** Marks that turn letters around, as they are or as JSON can write them. */
const BIDI_CONTROL = /[\u202a-\u202e\u2066-\u2069]|\\u20(2[a-e]|6[6-9])/i;

/** Of profiles, the name is a number, too. */
const NAME_KEY = /nick|name$|^(actor|S06)$/i;

/** Reads what servers tell. In people's names nothing turns letters around. */
export function readJson(text: string): unknown {
  return parseJson(text, BIDI_CONTROL.test(text) ? withoutBidiControls : undefined);
}

/** A name that is nothing but marks stays one. */
function withoutBidiControls(key: string, value: unknown): unknown {
  return typeof value === 'string' && NAME_KEY.test(key)
    ? stripBidiControls(value) || value
    : value;
}
