import { jsonOf } from '../platform/bigint_json';

/** A map as a server sends it: any value may be missing or of another kind than expected. */
export type JsonObject = Readonly<Record<string, unknown>>;

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The map, or an empty one for anything else. */
export function objectOf(value: unknown): JsonObject {
  return isJsonObject(value) ? value : {};
}

export function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}

/** The value's text, trimmed; "" for a missing one. */
export function textOf(value: unknown): string {
  if (value === null || value === undefined) return '';
  return (typeof value === 'object' ? jsonText(value) : String(value)).trim();
}

/** The same for what users read: only a text or a number says anything. */
export function displayTextOf(value: unknown): string {
  return ['string', 'number', 'bigint'].includes(typeof value) ? textOf(value) : '';
}

function jsonText(value: object): string {
  try {
    return jsonOf(value);
  } catch {
    // Nested too deeply to say anything.
    return '';
  }
}

/** The integer that the value's whole text is, else null. */
export function integerOrNull(value: unknown): number | null {
  if (typeof value === 'number') return Number.isInteger(value) ? value : null;
  const text = textOf(value);
  return /^[+-]?\d+$/.test(text) ? Number.parseInt(text, 10) : null;
}

export function integerOf(value: unknown): number {
  return integerOrNull(value) ?? 0;
}

/** true and the texts "1", "true", "yes" and "on"; everything else is false. */
export function truthOf(value: unknown): boolean {
  return ['1', 'true', 'yes', 'on'].includes(textOf(value).toLowerCase());
}

/** The "0" and "1" of a row of flags; some servers put signs between them. */
export function bitsOf(value: unknown): string {
  return textOf(value).replace(/[^01]/g, '');
}

/**
 * What a table has for a word from outside, be it "constructor": every object inherits something under that and a few
 * others.
 */
export function entryOf<Value>(
  table: Readonly<Partial<Record<string, Value>>>,
  key: string,
): Value | undefined {
  return Object.hasOwn(table, key) ? table[key] : undefined;
}

/** The value of the first key that is there and not null. */
export function firstOf(map: JsonObject, ...keys: readonly string[]): unknown {
  for (const key of keys) {
    const value = map[key];
    if (value !== null && value !== undefined) return value;
  }
  return undefined;
}

/** Whether the text says anything, and is not how some servers write nothing. */
export function isUsable(text: string): boolean {
  return !['', 'null', 'undefined'].includes(text.toLowerCase());
}

/** The first usable text among the keys, "" when none is. */
export function pickText(map: JsonObject, ...keys: readonly string[]): string {
  for (const key of keys) {
    const text = textOf(map[key]);
    if (isUsable(text)) return text;
  }
  return '';
}

/** The same for what users read. */
export function pickDisplayText(map: JsonObject, ...keys: readonly string[]): string {
  return keys.map((key) => displayTextOf(map[key])).find(isUsable) ?? '';
}
