/*
 * Tests how the account's names are read from the server's reply, and what happens if that reply
 * is negative or missing. Each test replaces the HTTP handler of a fresh fake platform and then
 * calls the real loading code.
 */
import { beforeEach, expect, test } from 'vitest';
import { type FakePlatform, fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { setPlatform } from '../../platform/platform';
import { confirmOwnName, loadProtectedNames, type ProtectedName } from './protected_names';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
});

test('lists the valid names that have not expired, in the order sent by the server', async () => {
  // A name's id is its index here plus one, so the expected ids 1 to 4 stand for the first four
  // dates. The last three count as expired in each of their notations.
  const expiryDates = [
    '',
    'never',
    '2026/01/01',
    '2099-05-01',
    '2025/12/31',
    '31/01/2020',
    '2020-01-31 10:00:00+00',
  ];
  const data = [
    ...expiryDates.map((date_end, index) => ({
      id: index + 1,
      nickname: ` N${index + 1} `,
      date_end,
    })),
    { id: 0, nickname: 'No id' },
    { id: 'abc', nickname: 'No number' },
    { id: 9, nickname: ' ' },
    'broken',
    { id: '10', nickname: 'Noura', image: 60 },
    { id: '11', name: 'Karim', image: '7' },
    { id: 12, name: 'Over', expires_at: '2025-12-31' },
  ];
  device.network.onHttp = () => reply({ ok: true, data });
  expect(await loadProtectedNames()).toEqual([
    ...[1, 2, 3, 4].map((id) => ({ id, nickname: `N${id}`, avatar: 0 })),
    { id: 10, nickname: 'Noura', avatar: 0 },
    { id: 11, nickname: 'Karim', avatar: 7 },
  ]);
});

test.each([
  [{ ok: true, data: [] }, []],
  [{ ok: false, data: [{ id: 1, nickname: 'A' }] }, null],
  [{ ok: true }, []],
])('the server reply %j results in the protected names %j', async (response, names) => {
  device.network.onHttp = () => reply(response);
  expect(await loadProtectedNames()).toEqual(names);
});

// Both functions must turn a rejected request into a plain result, null or false, so their callers
// need no error handling.
test('no protected names are loaded or confirmed if the server does not reply', async () => {
  device.network.onHttp = () => Promise.reject(new Error('unreachable'));
  const name: ProtectedName = { id: 5, nickname: 'Noura', avatar: 0 };
  expect(await loadProtectedNames()).toBeNull();
  expect(await confirmOwnName(name)).toBe(false);
});
