/*
 * Runs `Pace` on a fake clock that stands still, so a flood gets exactly what is allowed at once,
 * until a test advances the time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Pace } from './pace';

let pace: Pace;

beforeEach(() => {
  vi.useFakeTimers();
  pace = new Pace();
});
afterEach(() => vi.useRealTimers());

/** How many of a hundred requests are let through. */
function flood(op: string, nameId: number, address = '198.51.100.9', to = 0): number {
  return Array.from({ length: 100 }, () => {
    try {
      pace.require(nameId, address, op, { to });
      return true;
    } catch {
      return false;
    }
  }).filter(Boolean).length;
}

test.each([
  ['CHAT_SEND', 20],
  ['MIC_REQUEST', 20],
  ['CALL_INVITE', 10],
  ['knock', 10],
  ['mail', 10],
])('all new names of an address may %s as often as one', (op, often) => {
  expect([1, 2, 3].map((nameId) => flood(op, nameId))).toEqual([often, 0, 0]);
  expect(flood(op, 4, '203.0.113.7')).toBe(often);
});

test('who has been there for a while speaks for themselves, but no crowd from one address', () => {
  const regulars = Array.from({ length: 20 }, (_, nameId) => nameId);
  // The first name uses up the 100 entries that new names share. The others are refused but still
  // remembered, since `isNew` runs before the limit check.
  for (const nameId of regulars) flood('entry', nameId);
  vi.advanceTimersByTime(11 * 60_000);
  expect(flood('CHAT_SEND', 1000)).toBe(20);
  expect(flood('CHAT_SEND', 1001)).toBe(0);
  const heard = regulars.map((nameId) => flood('CHAT_SEND', nameId));
  // A line costs the address a tenth of its price: 20 from the new names and 9 × 20 from regulars
  // reach its limit of 200.
  expect(heard.slice(0, 9)).toEqual(Array(9).fill(20));
  expect(heard.slice(9)).toEqual(Array(11).fill(0));
});

test('known names from one address begin as many conversations with one person as one name', () => {
  const here = '198.51.100.9';
  for (const nameId of [1, 2]) flood('entry', nameId);
  vi.advanceTimersByTime(11 * 60_000);
  expect(flood('greeting', 1, here, 500)).toBe(10);
  expect(flood('greeting', 2, here, 500)).toBe(0);
  // Refused greetings to 500 weren't charged to name 2, so its ten are left.
  expect(flood('greeting', 2, here, 501)).toBe(10);
  expect(flood('greeting', 3, '203.0.113.7', 500)).toBe(10);
});
