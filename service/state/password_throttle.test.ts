/*
 * Checks how many wrong passwords get through, on a simulated clock that moves only when a test
 * advances it. A helper turns the outcome of each check into a string: "open", "wrong" or the text
 * of the refusal. A refused try was never compared with the password, so even the right one can be
 * refused. Every test starts with a new throttle.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PasswordThrottle } from './password_throttle';

const MINUTE_MS = 60_000;
let throttle: PasswordThrottle;
/**
 * Not reset between guesses, since a repeated wrong password would not count as a new guess.
 */
let lastGuess = 0;

beforeEach(() => {
  vi.useFakeTimers();
  throttle = new PasswordThrottle();
});
afterEach(() => void vi.useRealTimers());

/** Tries the password "right" or, by default, a new wrong one. Returns the result or the error. */
function tryPassword(
  secret: string,
  address: string,
  password = `wrong ${lastGuess++}`,
  device = 'phone',
): string {
  const origin = { address, device };
  try {
    return (
      throttle.check(secret, origin, password, () => password === 'right' && 'open') ?? 'wrong'
    );
  } catch (error) {
    return String(error);
  }
}

const THROTTLED = 'Error: TOO_MANY_TRIES';

/** Tries a new wrong password every second, and returns how many of them were checked. */
function guessFor(minutes: number, secret: string, address: () => string): number {
  let attempts = 0;
  for (let second = 0; second < minutes * 60; second += 1) {
    if (tryPassword(secret, address()) === 'wrong') attempts += 1;
    vi.advanceTimersByTime(1000);
  }
  return attempts;
}

test('allows about one password guess a minute, without delaying the owner at another address', () => {
  // Five guesses pass at once, then one every 55 seconds: 3600 / 55 is about 65, so about 70 in
  // all.
  const guessed = guessFor(60, 'name', () => '10.0.0.1');
  expect(guessed).toBeGreaterThan(50);
  expect(guessed).toBeLessThan(75);
  expect(tryPassword('name', '10.0.0.1', 'right')).toBe(THROTTLED);
  expect(tryPassword('name', '10.0.0.2', 'right')).toBe('open');
  expect(tryPassword('another name', '10.0.0.1', 'right')).toBe('open');
  vi.advanceTimersByTime(MINUTE_MS);
  expect(tryPassword('name', '10.0.0.1', 'right')).toBe('open');
});

test('entering the right password between wrong guesses does not reset the limit', () => {
  for (let tries = 0; tries < 4; tries += 1) tryPassword('room', '10.0.0.1');
  expect(tryPassword('room', '10.0.0.1', 'right')).toBe('open');
  // This fifth wrong guess uses up the device's burst of 5. The right password before it neither
  // cost a try nor gave any back.
  expect(tryPassword('room', '10.0.0.1')).toBe('wrong');
  expect(tryPassword('room', '10.0.0.1')).toBe(THROTTLED);
});

test('wrong guesses block other users at the same address only if the guesses seem to come from many devices', () => {
  guessFor(60, 'room', () => '10.0.0.1');
  // The phone has used up its own burst of 5, but the address has a burst of 9, which leaves room
  // for another device.
  expect(tryPassword('room', '10.0.0.1', 'right', 'neighbour')).toBe('open');
  const devices = Array.from({ length: 20 }, (_, index) => `device ${index}`);
  const attempts = devices.filter(
    (device) => tryPassword('name', '10.0.0.1', undefined, device) === 'wrong',
  );
  // Each device makes only one guess, so it is the limit of 9 for the address that stops the
  // tenth.
  expect(attempts).toHaveLength(9);
  expect(tryPassword('name', '10.0.0.1', 'right', 'neighbour')).toBe(THROTTLED);
});

test('a client that keeps sending the same wrong password is not throttled', () => {
  for (let tries = 0; tries < 20; tries += 1) {
    expect(tryPassword('room', '10.0.0.1', 'stale')).toBe('wrong');
  }
  expect(tryPassword('room', '10.0.0.1', 'right')).toBe('open');
});

test('each address gets one guess for an attacked name, and an attacking address only one for each name', () => {
  // No time passes, so 60 guesses exceed the threshold of 50, and the limit for each address drops
  // from 9 to 1.
  for (let host = 1; host <= 60; host += 1) tryPassword('name', `10.0.1.${host}`);
  expect([tryPassword('name', '10.0.2.1'), tryPassword('name', '10.0.2.1')]).toEqual([
    'wrong',
    THROTTLED,
  ]);
  for (let name = 1; name <= 60; name += 1) tryPassword(`name ${name}`, '10.0.3.1');
  expect([tryPassword('new', '10.0.3.1'), tryPassword('new', '10.0.3.1')]).toEqual([
    'wrong',
    THROTTLED,
  ]);
  expect([tryPassword('new', '10.0.4.1'), tryPassword('new', '10.0.4.1')]).toEqual([
    'wrong',
    'wrong',
  ]);
});

test('addresses in the same network share one limit for password guesses, which recovers over time', () => {
  let host = 0;
  // Each guess comes from a different /64 network, but all of them share the first 48 bits.
  guessFor(5, 'name', () => `2001:db8:7:${(host++).toString(16)}::1`);
  expect(tryPassword('name', '2001:db8:7::5', 'right')).toBe(THROTTLED);
  expect(tryPassword('name', '2001:db8:8::5', 'right')).toBe('open');
  // At 55 seconds each, 16 minutes are enough for 17 tries, more than the bursts of 5 and 9.
  vi.advanceTimersByTime(16 * MINUTE_MS);
  for (let tries = 0; tries < 4; tries += 1) tryPassword('name', '2001:db8:7::5');
  expect(tryPassword('name', '2001:db8:7::5', 'right')).toBe('open');
});
