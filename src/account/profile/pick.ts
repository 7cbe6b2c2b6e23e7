import { isJsonObject, type JsonObject, pickText, textOf } from '../../text/lenient_json';

// Profile servers use many different keys for the same value. These functions take all possible keys in
// one string, with the most likely first.

/** Returns the first usable text under the keys; "" if there is none. */
export const pick = (map: JsonObject, keys: string): string => pickText(map, ...keys.split(' '));

/** Returns the first number under the keys, truncated to an integer. */
export function pickCount(map: JsonObject, keys: string, otherwise = 0): number {
  for (const key of keys.split(' ')) {
    const value = map[key];
    if (typeof value === 'number') return Math.trunc(value);
    const text = textOf(value);
    if (/^[+-]?\d+$/.test(text)) return Number(text);
  }
  return otherwise;
}

/**
 * Returns the first value under the keys that means true or false. Profiles use other words for true
 * than rooms do.
 */
export function pickBoolean(map: JsonObject, keys: string, otherwise = false): boolean {
  for (const key of keys.split(' ')) {
    const value = map[key];
    if (typeof value === 'number') return value !== 0;
    const text = textOf(value).toLowerCase();
    if (['1', 'true', 'yes', 'ok'].includes(text)) return true;
    if (['0', 'false', 'no'].includes(text)) return false;
  }
  return otherwise;
}

/**
 * Returns the objects in the first list that is found: the reply itself, or a value under one of the
 * keys, possibly nested one level deeper. Undefined if there is no list.
 */
export function pickObjects(reply: unknown, keys: string): readonly JsonObject[] | undefined {
  const names = keys.split(' ');
  const found = isJsonObject(reply)
    ? names
        .flatMap((name) => {
          const value = reply[name];
          return isJsonObject(value) ? names.map((inner) => value[inner]) : [value];
        })
        .find(Array.isArray)
    : reply;
  return Array.isArray(found) ? found.filter(isJsonObject) : undefined;
}
