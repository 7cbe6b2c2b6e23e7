/*
 * Calls the handler of USER_INFO directly, without a client connection, and checks how much of the
 * target's address the reply contains. Both members are built by hand and join a real room,
 * because the handler looks the target up there.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Member } from '../rooms/member';
import { roomAuthority, serviceAuthority } from '../rooms/rights';
import { type RunningService, startService } from '../service';
import { members } from './members';
import type { Session } from './session';

let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

test.each([
  ['185.23.7.9', roomAuthority(2), '185.xxx.xxx.9'],
  ['2a02:8108:1::5', roomAuthority(2), ''],
  ['2a02:8108:1::5', serviceAuthority(9), '2a02:8108:1::5'],
])(
  'how much of an IP address is visible depends on the moderator: %s with the authority %j is shown as %j',
  (address, authority, masked) => {
    const room = service.state.room('1003');
    // The first authority makes the moderator with the name ID 1000, the second the target with
    // 1001 and the lowest authority in this test.
    const [moderator, target] = [authority, roomAuthority(0)].map((one, index) => {
      const member = new Member({
        nameId: 1000 + index,
        nickname: `member ${index}`,
        authority: one,
        origin: { address, device: '' },
        // Pushes to these members are dropped, since only the returned reply matters.
        receive: () => {},
      });
      room.join(member);
      return member;
    });
    const session = { member: moderator } as Session;
    const request = { targetNameId: target!.nameId };
    const reply = members.USER_INFO!({ state: service.state, session }, request);
    expect(reply).toMatchObject({ data: { user: { ipMasked: masked } } });
  },
);
