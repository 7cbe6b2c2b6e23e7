import { parseJson } from '../platform/bigint_json';
import { stripBidiControls } from '../text/bidi';

/**
 * Bidirectional control characters, which reverse the order of letters. Browsers search for one range with
 * exceptions faster than for two ranges.
 */
const BIDI_CONTROL = /(?![\u202f-\u2065])[\u202a-\u2069]/;
/** The same characters as JSON escapes. */
const ESCAPED_BIDI_CONTROL = /\\u20(2[a-e]|6[6-9])/i;

/** Matches the keys of fields that contain names. Profiles use "S06". */
const NAME_KEY = /nick|name$|^(actor|S06)$/i;

/**
 * Parses JSON from servers. Removes bidirectional controls from people's names, which could
 * otherwise look like somebody else's.
 */
export function parseServerJson(text: string): unknown {
  const hasBidiControl = BIDI_CONTROL.test(text) || ESCAPED_BIDI_CONTROL.test(text);
  return parseJson(text, hasBidiControl ? withoutBidiControls : undefined);
}

/** A name that consists only of bidirectional control characters is kept. */
function withoutBidiControls(key: string, value: unknown): unknown {
  return typeof value === 'string' && NAME_KEY.test(key)
    ? stripBidiControls(value) || value
    : value;
}
