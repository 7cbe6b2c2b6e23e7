// Reads and writes JSON without losing digits of long integers. JavaScript rounds integers above 2^53,
// such as ids that some servers derive from a time in nanoseconds. These are read as `bigint`, and
// written as numbers again.

/**
 * Matches strings, which are skipped, and integers that may be too long for a JavaScript number. The closing
 * quote is optional: searching for it in an incomplete text would cause catastrophic backtracking.
 */
const STRING_OR_LONG_INTEGER = /"(?:[^"\\]+|\\.)*"?|(?<![\d.])-?\d{16,}(?![\d.eE])/g;
/**
 * Matches the beginning of an integer that may be above 2^53: it has at least 17 digits, or 16 and begins
 * with 9. Doesn't match the many ids in quotes. Every message is searched for it, which would take more
 * than twice as long with `\d{15}`.
 */
const LONG_INTEGER = /(?:^|[\s:,[-])(?:9|\d\d)\d\d\d\d\d\d\d\d\d\d\d\d\d\d\d/;
/**
 * Long integers pass through JavaScript's own JSON functions as strings that begin with this mark. It is
 * random, so that no other text contains it.
 */
const MARK = `bigint-${crypto.getRandomValues(new Uint32Array(2)).join('-')}:`;
const QUOTED_INTEGER = new RegExp(`"${MARK}(-?\\d+)"`, 'g');

type Reviver = (key: string, value: unknown) => unknown;

export function parseJson(text: string, revive?: Reviver): unknown {
  if (!LONG_INTEGER.test(text)) return JSON.parse(text, revive);
  const marked = text.replace(STRING_OR_LONG_INTEGER, (found) =>
    found.startsWith('"') || Number.isSafeInteger(Number(found)) ? found : `"${MARK}${found}"`,
  );
  return JSON.parse(marked, (key, value) => {
    if (typeof value === 'string' && value.startsWith(MARK)) {
      return BigInt(value.slice(MARK.length));
    }
    return revive ? revive(key, value) : value;
  });
}

export function stringifyJson(value: unknown): string {
  try {
    return JSON.stringify(value);
  } catch {
    const marked = JSON.stringify(value, (_, part) =>
      typeof part === 'bigint' ? `${MARK}${part}` : part,
    );
    return marked.replace(QUOTED_INTEGER, '$1');
  }
}
