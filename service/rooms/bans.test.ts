import { expect, test } from 'vitest';
import { Bans } from './bans';
import { roomAuthority } from './rights';

test.each([
  ['phone', 7, 'phone', true],
  ['phone', 1, 'tablet', false],
  // Some clients tell of no device.
  ['', 1, '', true],
  ['', 7, '', false],
])('a ban of the device "%s" keeps out member %i on "%s": %j', (device, nameId, other, isOut) => {
  const bans = new Bans('room');
  const origin = { address: '10.0.0.1', device };
  const actor = { nickname: 'Ali', nameId: 9, origin, authority: roomAuthority(2) };
  const banned = { by: 'device', nameId: 1, nickname: 'Sara', origin, reason: '' } as const;
  bans.add(actor, { ...banned, until: Number.POSITIVE_INFINITY });
  const from = { address: '10.0.0.2', device: other };
  expect(bans.keepOut(roomAuthority(0), nameId, from)).toBe(isOut);
});
