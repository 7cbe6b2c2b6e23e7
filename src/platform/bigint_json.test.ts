/*
 * Checks that long integers keep all their digits on the way through `parseJson` and
 * `stringifyJson`, and that other numbers and invalid texts are treated as by `JSON.parse`.
 */
import { expect, test } from 'vitest';
import { parseJson, stringifyJson } from './bigint_json';

// The texts are compared as strings, so they must be as compact as `JSON.stringify` writes them.
// 9007199254740991 is still a safe integer and stays a number, while -9007199254740993 becomes a
// `bigint`.
test.each([
  '{"ids":[1766984123456789012,70,"1766984123456789012","70"]}',
  '{"id":-9007199254740993,"text":"call 1766984123456789012, \\"now\\""}',
  '[9007199254740991,1766984123456789]',
  '[10000000000000001]',
  '{"level":0.30000000000000004,"id":1766984123456789012}',
  '"\\\\"',
  '1766984123456789012',
  // Texts and keys that contain U+0000 before digits.
  '{"id":1766984123456789012,"texts":["\\u00005","\\"\\u0000-5"]}',
  '{"\\u00005":1766984123456789012}',
])('parsing and stringifying preserves the JSON text %s', (text) => {
  expect(stringifyJson(parseJson(text))).toBe(text);
});

test.each(['{"id": 1766984123456789012}', '[\n-1766984123456789012]'])(
  'keeps all digits after white space in %j',
  (text) => {
    // Stringifying adds no white space, so the input's single white space character is removed
    // before comparing.
    expect(stringifyJson(parseJson(text))).toBe(text.replace(/\s/, ''));
  },
);

test('parses fractions, exponents and invalid JSON like JSON.parse', () => {
  expect(parseJson('[1234567890123456789.5,1234567890123456789e1]')).toEqual([
    1234567890123456800, 12345678901234567000,
  ]);
  expect(() => parseJson('{"id":1766984123456789012')).toThrow(SyntaxError);
});

// Guards against catastrophic backtracking, which would take minutes on this text.
test('rejects an incomplete text in no time', () => {
  // The long id matters: without it, `parseJson` would hand the text straight to `JSON.parse`.
  const text = `{"id":1766984123456789012,"text":"${'a'.repeat(37)}`;
  expect(() => parseJson(text)).toThrow(SyntaxError);
});
