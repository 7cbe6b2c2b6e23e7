import { stringifyJson } from '../platform/bigint_json';

/** An object from a server: any value may be missing or have an unexpected type. */
export type JsonObject = Readonly<Record<string, unknown>>;

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The value if it is an object, otherwise an empty one. */
export function objectOf(value: unknown): JsonObject {
  return isJsonObject(value) ? value : {};
}

export function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}

/** Converts any value to a trimmed string; "" if it is missing. */
export function textOf(value: unknown): string {
  if (value === null || value === undefined) return '';
  return (typeof value === 'object' ? jsonText(value) : String(value)).trim();
}

/** Like `textOf`, but for text that users see: anything except strings and numbers becomes "". */
export function displayTextOf(value: unknown): string {
  return ['string', 'number', 'bigint'].includes(typeof value) ? textOf(value) : '';
}

function jsonText(value: object): string {
  try {
    return stringifyJson(value);
  } catch {
    // The value is nested too deeply.
    return '';
  }
}

/** The value as an integer; null if it isn't one. */
export function integerOrNull(value: unknown): number | null {
  if (typeof value === 'number') return Number.isInteger(value) ? value : null;
  const text = textOf(value);
  return /^[+-]?\d+$/.test(text) ? Number.parseInt(text, 10) : null;
}

export function integerOf(value: unknown): number {
  return integerOrNull(value) ?? 0;
}

/** True for `true`, 1 and the strings "1", "true", "yes" and "on"; otherwise false. */
export function booleanOf(value: unknown): boolean {
  return ['1', 'true', 'yes', 'on'].includes(textOf(value).toLowerCase());
}

/** The "0" and "1" characters of a list of flags; some servers put separators between them. */
export function bitsOf(value: unknown): string {
  return textOf(value).replace(/[^01]/g, '');
}

/**
 * Looks up a key from an external source. `table[key]` would also find inherited properties, such
 * as "constructor".
 */
export function entryOf<Value>(
  table: Readonly<Partial<Record<string, Value>>>,
  key: string,
): Value | undefined {
  return Object.hasOwn(table, key) ? table[key] : undefined;
}

/** The value of the first key that is present and not null. */
export function firstOf(map: JsonObject, ...keys: readonly string[]): unknown {
  for (const key of keys) {
    const value = map[key];
    if (value !== null && value !== undefined) return value;
  }
  return undefined;
}

/** Whether the text has content; some servers write "null" or "undefined" for an empty value. */
export function isUsable(text: string): boolean {
  return !['', 'null', 'undefined'].includes(text.toLowerCase());
}

/** The first usable text under these keys; "" if there is none. */
export function pickText(map: JsonObject, ...keys: readonly string[]): string {
  for (const key of keys) {
    const text = textOf(map[key]);
    if (isUsable(text)) return text;
  }
  return '';
}

/** Like `pickText`, but for text that users see: only strings and numbers count. */
export function pickDisplayText(map: JsonObject, ...keys: readonly string[]): string {
  return keys.map((key) => displayTextOf(map[key])).find(isUsable) ?? '';
}
