/*
 * Builds parsers that turn untyped request data into typed values. A builder such as `text(20)`
 * fixes the limits and returns a parser, `listOf` and `optional` wrap another parser, and
 * `readFields` runs a whole set of them over one data object. The first invalid field ends the
 * reading with BAD_REQUEST, so no partial result gets out.
 */
import { isJsonObject } from '../../src/text/lenient_json';
import { Refusal } from './refusal';

// Parsers for the fields of a request. Each returns the value, or throws a `Refusal` if it is invalid.

export type Field<T> = (value: unknown, name: string) => T;
export type Fields = Record<string, Field<unknown>>;
export type Read<F extends Fields> = { [K in keyof F]: ReturnType<F[K]> };

/**
 * Returns `never`, so that a parser can return the call where a value of its own type is expected.
 */
const reject = (name: string, expected: string): never => {
  throw new Refusal('BAD_REQUEST', `${name}: ${expected}`);
};

export const text =
  (maxLength: number): Field<string> =>
  (value, name) => {
    const found = typeof value === 'number' ? String(value) : value;
    if (typeof found !== 'string') return reject(name, 'expected a text');
    return found.length <= maxLength ? found : reject(name, 'too long');
  };

export const integer =
  (min: number, max: number): Field<number> =>
  (value, name) => {
    // '12' becomes 12, while '1.5' and '1e3' stay strings and are refused by the next check.
    const found = typeof value === 'string' && /^-?\d+$/.test(value) ? Number(value) : value;
    if (typeof found !== 'number' || !Number.isInteger(found) || found < min || found > max) {
      return reject(name, `expected an integer from ${min} to ${max}`);
    }
    return found;
  };

export const nameId = integer(0, Number.MAX_SAFE_INTEGER);

export const oneOf =
  <const T extends string>(...values: T[]): Field<T> =>
  (value, name) =>
    values.find((option) => option === value) ??
    reject(name, `expected one of ${values.join(', ')}`);

export const flag: Field<boolean> = (value, name) =>
  typeof value === 'boolean' ? value : reject(name, 'expected true or false');

export const record =
  (maxLength: number): Field<Record<string, unknown>> =>
  (value, name) => {
    if (!isJsonObject(value)) return reject(name, 'expected an object');
    if (JSON.stringify(value).length > maxLength) return reject(name, 'too long');
    return value;
  };

export const listOf =
  <T>(field: Field<T>, maxLength: number): Field<T[]> =>
  (value, name) => {
    if (!Array.isArray(value) || value.length > maxLength) return reject(name, 'expected a list');
    return value.map((element) => field(element, name));
  };

export const optional =
  <T>(field: Field<T>): Field<T | undefined> =>
  (value, name) =>
    value === undefined || value === null ? undefined : field(value, name);

/**
 * The result holds just the declared fields; other entries of `data` are dropped. A missing entry
 * reaches its parser as undefined, which `optional` accepts.
 */
export function readFields<F extends Fields>(fields: F, data: Record<string, unknown>): Read<F> {
  return Object.fromEntries(
    Object.entries(fields).map(([name, field]) => [name, field(data[name], name)]),
  ) as Read<F>;
}
