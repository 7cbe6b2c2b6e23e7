/*
 * Puts the search term and the searched text through the same normalization, then checks whether
 * one key contains the other.
 */
import { expect, test } from 'vitest';
import { searchKey } from './search_key';

test.each([
  ['cafe', 'Le Café'],
  ['ALCOOL', 'alcool'],
  ['الاصدقاء', 'غرفة الأصدقاء'],
  ['الأصدقا', 'الاصدقاء'],
  ['حديقه', 'حديقة الزهور'],
  ['مسوول', 'مسؤول'],
  ['شي', 'شيء'],
  ['مصطفي', 'مصطفى'],
  ['مُحَمَّد', 'محمد'],
  ['ملك', 'مـــلڪ'],
  ['اسلام', 'إِسْـلام'],
  ['٢٠٢٥', 'Room 2025'],
  ['12', 'غرفة ۱۲'],
  ['ahmed', '𝓐𝓱𝓶𝓮𝓭'],
  ['abu ali', 'Abu  Ali'],
  [' sara\u200f', 'Sara'],
])('a search for "%s" finds "%s"', (wanted, text) => {
  expect(searchKey(text)).toContain(searchKey(wanted));
});

test('a search does not match different letters or digits', () => {
  expect(searchKey('سارة')).not.toContain(searchKey('صاره'));
  // Digits match across scripts only when their value is the same: ٨ becomes 8, which "7" lacks.
  expect(searchKey('قمر 7')).not.toContain(searchKey('قمر ٨'));
});
