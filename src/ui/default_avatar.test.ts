import { expect, test } from 'vitest';
import { letterOf } from './default_avatar';

test.each([
  ['omar', 'O'],
  ['ليلى', 'ل'],
  ['#123', '1'],
  ['🌹 ★ sara', 'S'],
  ['<b>&amp;', 'B'],
  ['1️⃣ Ali', '1'],
  // Begins with a stroke that only stretches letters.
  ['ـملك', 'م'],
  ['مُنى', 'م'],
  // Begins with an invisible letter.
  ['\u3164Omar', 'O'],
  ['e\u0301ric', 'É'],
  // Two letters in capitals.
  ['ßara', 'S'],
  ['𝖘𝖆𝖗𝖆', 'S'],
  ['ﺳﺎرة', 'س'],
  // Two UTF-16 code units.
  ['𐐨', '𐐀'],
])('the picture for the name "%s" shows the letter %s', (name, letter) => {
  expect(letterOf(name)).toBe(letter);
});

test.each(['', '♥ ★', '\u3164', '\ud83d'])('the name "%s" has no letter to show', (name) => {
  expect(letterOf(name)).toBe('');
});
