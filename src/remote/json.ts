import { parseJson } from '../platform/bigint_json';
import { stripBidiControls } from '../text/bidi';

/** Bidirectional control characters, literal or as JSON escapes. They reverse the order of letters. */
const BIDI_CONTROL = /[\u202a-\u202e\u2066-\u2069]|\\u20(2[a-e]|6[6-9])/i;

/** Matches the keys of fields that contain names. Profiles use "S06". */
const NAME_KEY = /nick|name$|^(actor|S06)$/i;

/**
 * Parses JSON from servers. Removes bidirectional controls from people's names, which could
 * otherwise look like somebody else's.
 */
export function parseServerJson(text: string): unknown {
  return parseJson(text, BIDI_CONTROL.test(text) ? withoutBidiControls : undefined);
}

/** A name that consists only of bidirectional control characters is kept. */
function withoutBidiControls(key: string, value: unknown): unknown {
  return typeof value === 'string' && NAME_KEY.test(key)
    ? stripBidiControls(value) || value
    : value;
}
