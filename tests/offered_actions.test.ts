/*
 * Checks the moderation menu of the app against the rules of the service, which are implemented
 * separately. For an actor and a target, the app side lists the actions that it offers, and
 * refusalOf then performs each of them on the service's own room. The app side never contacts the
 * service: its moderate function is mocked and only records what it would send, in sentActions.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { moderation } from '../service/requests/moderation';
import type { Session } from '../service/requests/session';
import { Member } from '../service/rooms/member';
import { type Authority, roomAuthority, serviceAuthority } from '../service/rooms/rights';
import { type RunningService, startService } from '../service/service';
import { moderationEntries } from '../src/screens/room/menus/moderation_entries';
import { canApplyTo } from '../src/session/members/rights';
import { applyOwnAuthority } from '../src/session/own_member';
import { addMember, TestRoom } from '../src/session/testing';

/**
 * Vitest moves vi.mock calls above the imports, so the array that a mock uses must be hoisted as
 * well.
 */
const sentActions = vi.hoisted(() => [] as { action: string }[]);
// Keeps the rest of the module and replaces only the function that sends an action.
vi.mock('../src/session/members/moderation', async (original) => ({
  ...(await original<object>()),
  moderate: async (_: unknown, moderation: (typeof sentActions)[0]) => {
    sentActions.push(moderation);
    return { status: 'done' };
  },
}));
// Dialogs close without an answer, so entries that ask something first send nothing. The actions
// in DIALOGS are therefore checked through canApplyTo instead.
vi.mock('../src/ui/dialogs', () => ({ showDialog: async () => undefined }));

const ROOM = '1003';
const DIALOGS = ['mute', 'unmute', 'camera_disable', 'block_pc', 'block_ip', 'band_pc', 'band_ip'];
let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());
// Gives the app side a new room before each test, so members of earlier tests don't carry over.
beforeEach(() => void new TestRoom());

let lastNameId = 1000;

/** Adds a new member to the service's room: moderation actions stay in effect for members who return. */
function enter(authority: Authority): Member {
  lastNameId += 1;
  const nameId = lastNameId;
  const member = new Member({
    nameId,
    nickname: `member ${nameId}`,
    tier: 1,
    authority,
    receive: () => {},
  });
  service.state.room(ROOM).join(member);
  return member;
}

/** The error with which the service rejects the action; "" if it accepts it. */
function refusalOf(actor: Authority, target: Authority, micPlace: number, action: string): string {
  // Uses three new members per action: the actor, a speaker with the same authority, and the
  // target. For micPlace 2 the speaker asks for the mic first, which puts the target second; for 1
  // the target asks alone; for 0 nobody asks.
  const room = service.state.room(ROOM);
  const [member, speaker, other] = [enter(actor), enter(actor), enter(target)];
  if (micPlace === 2) room.mic.request(speaker);
  if (micPlace > 0) room.mic.request(other);
  try {
    const session = { member } as Session;
    // Calls the request handler directly, with a session that holds nothing but the member. A
    // refusal arrives as a thrown error.
    moderation.ROOM_MOD!({ state: service.state, session }, { action, targetNameId: other.nameId });
    return '';
  } catch (error) {
    return String(error);
  } finally {
    // Runs after a refusal, too, so the next action finds the mic free.
    for (const each of [member, speaker, other]) room.leave(each);
  }
}

/**
 * Replaces the rights of a rank with the given flags and fills up with zeros: '0001' becomes
 * '0001000000000000', so only the fourth right is granted.
 */
const withRights = (rank: number, rights: string): Authority => ({
  ...roomAuthority(rank),
  rights: rights.padEnd(16, '0'),
});

// The number is how many urgent entries the menu must show for a target of rank 0, whatever the
// mic place.
test.each<[string, Authority, number]>([
  ['a guest', roomAuthority(0), 0],
  ['a member', roomAuthority(1), 0],
  ['an admin', roomAuthority(2), 2],
  ['an admin who may only give turns', withRights(2, '0001'), 1],
  ['an admin who may only clear the text', withRights(2, '00001'), 0],
  ['a super admin', roomAuthority(3), 3],
  ['a master', roomAuthority(4), 3],
  ['a master of the other kind', roomAuthority(5), 3],
  ['a general master', roomAuthority(6), 3],
  ['a root', serviceAuthority(7), 3],
  ['the server', serviceAuthority(8), 3],
  ['a manager', serviceAuthority(9), 3],
  ['an owner of the room', roomAuthority(10), 3],
  ['an owner of the service', serviceAuthority(10), 3],
])(
  'the service accepts every action that the menu offers to %s',
  async (_, actor, urgentForGuests) => {
    // The app expects the rights under the name sla7yat, while the service's Authority calls them
    // rights.
    applyOwnAuthority({ ...actor, sla7yat: actor.rights });
    const refused: string[] = [];
    // Tries 11 ranks with 3 mic places each, so every actor is tested on 33 targets.
    for (let rank = 0; rank <= 10; rank++) {
      for (const micPlace of [0, 1, 2]) {
        const target = roomAuthority(rank);
        const member = addMember(8, 'Sara', { rank, micPlace, isCameraOn: true });
        const { urgent, others } = moderationEntries(member);
        if (rank === 0) expect(urgent).toHaveLength(urgentForGuests);
        // Empties the array in place, because the mock holds on to this same array.
        sentActions.length = 0;
        // The recorded actions are read right after this loop without waiting, so the entries have
        // to call moderate synchronously.
        for (const entry of [...urgent, ...others]) if ('run' in entry) entry.run();
        const offered = [
          ...sentActions.map(({ action }) => action),
          ...DIALOGS.filter((action) =>
            canApplyTo(member, action as Parameters<typeof canApplyTo>[1]),
          ),
        ];
        for (const action of offered) {
          const refusal = refusalOf(actor, target, micPlace, action);
          // Collects the refusals instead of stopping at the first, so a failure lists every
          // mismatch with its rank and mic place.
          if (refusal) refused.push(`${action} on rank ${rank}, mic place ${micPlace}: ${refusal}`);
        }
      }
    }
    expect(refused).toEqual([]);
  },
);

test('moderators can unmute members of the same or a higher rank, and manage their mic and camera, but nothing else', () => {
  const actor = roomAuthority(3);
  applyOwnAuthority({ ...actor, sla7yat: actor.rights });
  // Rank 10 is above the actor's 3, so whatever the menu still offers here doesn't depend on
  // outranking the target.
  const owner = { rank: 10, micPlace: 1, isCameraOn: true };
  const labelsFor = (member: object) => {
    const { urgent, others } = moderationEntries(addMember(8, 'Sara', { ...owner, ...member }));
    return [...urgent, ...others].map(({ label }) => label);
  };
  const talk = ['Update talk time', 'Free time to talk', 'Lower mic'];
  // The comparison is exact and in menu order, so any additional action on a higher rank fails the
  // test.
  expect(labelsFor({ textMuted: true })).toEqual(['Stop', 'Disable camera', ...talk]);
  // Without camera, mic place or mute there is nothing left to manage, so the menu is empty.
  expect(labelsFor({ isCameraOn: false, micPlace: 0 })).toEqual([]);
  // For a member in the mic queue, the talk time applies to their next turn.
  expect(labelsFor({ isCameraOn: false, micPlace: 2 })).toEqual(expect.arrayContaining(talk));
});
