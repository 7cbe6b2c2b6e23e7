/*
 * Checks whom a ban catches, first by device id or name through Bans, then by address through
 * matchesPerson.
 */
import { expect, test } from 'vitest';
import { Bans, matchesPerson } from './bans';
import { roomAuthority } from './rights';

test.each([
  ['phone', 7, 'phone', true],
  ['phone', 1, 'tablet', false],
  // Some clients send no device id.
  ['', 1, '', true],
  ['', 7, '', false],
])(
  'a ban of member 1 on the device "%s" applies to member %i on the device "%s": %j',
  (device, nameId, other, isOut) => {
    const bans = new Bans('room');
    const origin = { address: '10.0.0.1', device };
    // A ban only catches lower ranks, so its author has rank 2 and the visitor 0.
    const actor = { nickname: 'Ali', nameId: 9, origin, authority: roomAuthority(2) };
    const banned = { by: 'device', nameId: 1, nickname: 'Sara', origin, reason: '' } as const;
    bans.add(actor, { ...banned, until: Number.POSITIVE_INFINITY });
    // The address differs from the banned one, so only the device or name can match.
    const from = { address: '10.0.0.2', device: other };
    expect(bans.isBanned(roomAuthority(0), nameId, from)).toBe(isOut);
  },
);

// IPv6 addresses match by network: 2001:db8:1::9 has 0 as its fourth group, like its partner,
// while 7 and 8 differ.
test.each([
  ['198.51.100.7', '198.51.100.8', false],
  ['2001:db8:1:7:a:b:c:d', '2001:db8:1:7::9', true],
  ['2001:db8:1::9', '2001:db8:1:0:a:b:c:d', true],
  ['2001:db8:1:7::9', '2001:db8:1:8::9', false],
])('a ban of the address %s applies to %s: %j', (banned, address, isOut) => {
  const [ban, other] = [banned, address].map((one) => ({ address: one, device: '' }));
  expect(matchesPerson({ by: 'address', nameId: 1, origin: ban! }, 2, other!)).toBe(isOut);
});
