import { expect, test } from 'vitest';
import { shownNameOf, shownNick } from './nicknames';

test.each([
  ['سلطا\u0308ن', 'سلطان'],
  ['سل\u05b7ط\u064e\u20ddان', 'سلط\u064eان'],
  ['Omar\u064e\u0591', 'Omar'],
  ['ع\u064e\u0651\u064e\u0651\u064e\u0651لي', 'ع\u064e\u0651\u064eلي'],
  // What people write, and how they adorn a name between its letters.
  ['مُحَمَّد Rene\u0301 Nguye\u0302\u0303n', 'مُحَمَّد Rene\u0301 Nguye\u0302\u0303n'],
  ['م\u0640\u032f\u0361لاك ❤\ufe0f', 'م\u0640\u032f\u0361لاك ❤\ufe0f'],
])('%j is seen as %j', (nickname, seen) => {
  expect(shownNick(nickname)).toBe(seen);
});

test.each([
  ["<font color='#CA0404'>Root</font>", 'Root'],
  ['<b>Abu&nbsp;<i>Ali</i></b>', 'Abu Ali'],
  ['<Sara>', '<Sara>'],
  ['Sara<b>', 'Sara<b>'],
  ['Sara&nbsp;', 'Sara&nbsp;'],
  ['I <3 tea > 2', 'I <3 tea > 2'],
])('what a server has adorned as %j is called %j', (nickname, shown) => {
  expect(shownNameOf({ nameId: 7, nickname })).toBe(shown);
});

test('a guest is called as they have written it: nobody looks like somebody else', () => {
  const nickname = '<b>Sara</b>';
  expect(shownNameOf({ nameId: 2_000_000_000, nickname })).toBe(nickname);
});
