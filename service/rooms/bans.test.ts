import { expect, test } from 'vitest';
import { Bans } from './bans';

test.each([
  ['phone', 7, 'phone', true],
  ['phone', 1, 'tablet', false],
  // Some clients tell of no device.
  ['', 1, '', true],
  ['', 7, '', false],
])('a ban of the device "%s" keeps out member %i on "%s": %j', (device, nameId, other, isOut) => {
  const bans = new Bans('room');
  const origin = { address: '10.0.0.1', device };
  const by = { by: 'device', actor: 'Ali', actorNameId: 9, reason: '' } as const;
  bans.add({ ...by, nameId: 1, nickname: 'Sara', origin, until: Number.POSITIVE_INFINITY });
  expect(bans.has(nameId, { address: '10.0.0.2', device: other })).toBe(isOut);
});
