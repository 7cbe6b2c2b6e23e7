import { expect, test } from 'vitest';
import { defaultAvatarOf } from './default_avatar';

const pictureOf = (name: string) => decodeURIComponent(defaultAvatarOf(name).source);
const letterOf = (name: string) => />([^<>]+)<\/text>/.exec(pictureOf(name))?.[1];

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

test.each(['', '♥ ★', '\u3164', '\ud83d'])(
  'the picture for the name "%s" shows a figure',
  (name) => {
    expect(letterOf(name)).toBeUndefined();
    expect(pictureOf(name)).toContain('<circle');
  },
);
