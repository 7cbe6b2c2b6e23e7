/*
 * Tests how nicknames are cleaned for display and compared, with combining marks mostly written as
 * escapes so that they can be told apart.
 */
import { expect, test } from 'vitest';
import { isSameNick, shownNick } from './nicknames';

// In the fourth name, six marks follow the first letter and only the first three stay.
test.each([
  ['سلطا\u0308ن', 'سلطان'],
  ['سل\u05b7ط\u064e\u20ddان', 'سلط\u064eان'],
  ['Omar\u064e\u0591', 'Omar'],
  ['ع\u064e\u0651\u064e\u0651\u064e\u0651لي', 'ع\u064e\u0651\u064eلي'],
  // Real names, and decorations that people put between letters, stay unchanged.
  ['مُحَمَّد Rene\u0301 Nguye\u0302\u0303n', 'مُحَمَّد Rene\u0301 Nguye\u0302\u0303n'],
  ['م\u0640\u032f\u0361لاك ❤\ufe0f', 'م\u0640\u032f\u0361لاك ❤\ufe0f'],
])('displays the nickname %j as %j', (nickname, shown) => {
  expect(shownNick(nickname)).toBe(shown);
});

// The tab becomes a single space, and the trailing space is trimmed.
test.each([
  ['Omar Ali', ' omar  ali', true],
  ['محمد علي', 'محمد\tعلي ', true],
  ['محمد علي', 'محمد علي 2', false],
  // Nobody has a blank name.
  ['', '', false],
  [' ', ' ', false],
])('compares the names %j and %j: %s', (one, other, isSame) => {
  expect(isSameNick(one, other)).toBe(isSame);
});
