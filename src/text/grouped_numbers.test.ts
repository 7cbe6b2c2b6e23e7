/*
 * Checks which digit groups in a sentence the pattern captures, and which it must leave alone.
 */
import { expect, test } from 'vitest';
import { GROUPED_NUMBER } from './grouped_numbers';

// "10:30 5512 3456" yields only the last two groups, because a digit and colon before "30" rule it
// out. "1 2 3 4 5" has no group of three digits.
test.each([
  ['رقمي 050 123 4567 اتصل', '050 123 4567'],
  ['رقمي:٠٥٠ ١٢٣ ٤٥٦٧.', '٠٥٠ ١٢٣ ٤٥٦٧'],
  ['واتساب +966 50-123-4567', '+966 50-123-4567'],
  ['+966501234567', '+966501234567'],
  ['06 12 34 56 78', '06 12 34 56 78'],
  ['1 800 555 1234', '1 800 555 1234'],
  ['الساعة 10:30 5512 3456', '5512 3456'],
  ['10:05 06:30', undefined],
  ['10:30 - 11:00', undefined],
  ['النتيجة 3 - 2 أو 0-3', undefined],
  ['1 2 3 4 5', undefined],
  ['12/5 100/3 1,000 3.500', undefined],
  ['عندي iPhone 15 256 جيجا', undefined],
  ['الثمن 1500', undefined],
])('the number typed in groups within "%s" is %s', (text, expected) => {
  expect(GROUPED_NUMBER.exec(text)?.[1]).toBe(expected);
});
