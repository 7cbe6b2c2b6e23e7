import { isJsonObject, type JsonObject, pickText, textOf } from '../../text/lenient_json';

// Profile servers use many different keys for the same value. Here they stand in one string, the most
// likely first.

/** The first usable text under the keys, "" for none. */
export const pick = (map: JsonObject, keys: string): string => pickText(map, ...keys.split(' '));

/** The first whole number under the keys. Numbers with a fraction are truncated. */
export function pickCount(map: JsonObject, keys: string, otherwise = 0): number {
  for (const key of keys.split(' ')) {
    const value = map[key];
    if (typeof value === 'number') return Math.trunc(value);
    const text = textOf(value);
    if (/^[+-]?\d+$/.test(text)) return Number(text);
  }
  return otherwise;
}

/** The first value under the keys that means true or false. Profiles use other words for true than rooms do. */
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
 * The objects in the first list that is found: the reply itself, or a value under one of the keys,
 * possibly nested one level deeper. Undefined without a list.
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
