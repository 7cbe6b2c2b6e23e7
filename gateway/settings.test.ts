import { expect, test, vi } from 'vitest';
import { readSwitch } from './settings';

test.each([
  ['on', [true, true]],
  [' OFF ', [false, false]],
  [undefined, [true, false]],
  ['', [true, false]],
  [' ', [true, false]],
  ['true', [true, false], /^REALTIME_TLS .*"on" or "off"/],
  ['false', [true, false], /^REALTIME_TLS .*"on" or "off"/],
])(
  'uses the default for a switch that is neither on nor off, and logs unknown values (%j)',
  (text, values, message?: RegExp) => {
    const log: string[] = [];
    vi.spyOn(console, 'error').mockImplementation((line) => void log.push(line));
    vi.stubEnv('REALTIME_TLS', text);
    expect([true, false].map((fallback) => readSwitch('REALTIME_TLS', fallback))).toEqual(values);
    expect(log).toEqual(message ? Array(2).fill(expect.stringMatching(message)) : []);
  },
);
