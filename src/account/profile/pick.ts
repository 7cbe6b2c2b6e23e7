import { isJsonObject, type JsonObject, pickText, textOf } from '../../text/lenient_json';

// Profile servers have many names for one fact. Here they stand in one text, the likeliest first.

/** The first text among the keys that says anything. */
export const pick = (map: JsonObject, keys: string): string => pickText(map, ...keys.split(' '));

/** The first whole number among the keys; of a fraction only what stands before the point. */
export function pickCount(map: JsonObject, keys: string, otherwise = 0): number {
  for (const key of keys.split(' ')) {
    const value = map[key];
    if (typeof value === 'number') return Math.trunc(value);
    const text = textOf(value);
    if (/^[+-]?\d+$/.test(text)) return Number(text);
  }
  return otherwise;
}

/** The first key that says yes or no; profiles know other words for yes than rooms. */
export function pickTruth(map: JsonObject, keys: string, otherwise = false): boolean {
  for (const key of keys.split(' ')) {
    const value = map[key];
    if (typeof value === 'number') return value !== 0;
    const text = textOf(value).toLowerCase();
    if (['1', 'true', 'yes', 'ok'].includes(text)) return true;
    if (['0', 'false', 'no'].includes(text)) return false;
  }
  return otherwise;
}

/** The maps of the list that an answer has under one of the keys, or one level deeper, or is; undefined without one. */
export function pickMaps(answer: unknown, keys: string): readonly JsonObject[] | undefined {
  const names = keys.split(' ');
  const found = isJsonObject(answer)
    ? names
        .flatMap((name) => {
          const value = answer[name];
          return isJsonObject(value) ? names.map((inner) => value[inner]) : [value];
        })
        .find(Array.isArray)
    : answer;
  return Array.isArray(found) ? found.filter(isJsonObject) : undefined;
}
