/*
 * Checks that a member's list entry overwrites what a client kept from that member's earlier stay.
 * Entries of two stays under one name id are fed to the app's model, and the result must equal
 * that of the later entry alone.
 */
import { expect, test, vi } from 'vitest';
import { model } from '../../src/model/model';
import { fakePlatform } from '../../src/platform/fake/fake_platform';
import { setPlatform } from '../../src/platform/platform';
import { updateMember } from '../../src/session/members/member_list';
import { Member } from './member';
import { roomAuthority } from './rights';

test("a client that missed a member's departure and return shows no data from the member's earlier stay", () => {
  const createMember = (look: Member['look'], entrance?: Member['entrance'], color?: string) =>
    new Member({
      nameId: 105,
      nickname: 'Youssef',
      authority: { ...roomAuthority(1), color },
      look,
      entrance,
      receive: () => {},
    });
  setPlatform(fakePlatform());
  const shownAfter = (...received: Member[]) => {
    model.resetRoom();
    const names = { nickname: 'Youssef', writtenName: 'Youssef' };
    // The round trip through JSON calls `toJSON` and drops undefined fields, so `updateMember` has
    // to cope with their absence.
    for (const member of received) updateMember(JSON.parse(JSON.stringify(member)), names);
    return model.room.members.find(105);
  };

  const earlierStay = createMember(
    { avatar: 'a.png', background: '3', storyCount: 2 },
    { id: 'crown', url: 'crown.svg', title: 'Crown' },
    '3',
  );
  // Without a room, the getter would return `UNRESTRICTED`. An end of 1 is above 0, so the entry
  // counts as muted.
  vi.spyOn(earlierStay, 'restrictions', 'get').mockReturnValue({
    mutedUntil: 1,
    cameraOffUntil: 1,
  });
  earlierStay.statusText = 'Away';
  earlierStay.statusCode = 3;
  // Turns on each flag that is still false, so a boolean field added to `Member` later is covered
  // too.
  const flags = Object.entries(earlierStay).filter(([, value]) => value === false);
  Object.assign(earlierStay, Object.fromEntries(flags.map(([mark]) => [mark, true])));

  // An empty look, unlike none, makes `toJSON` send the empty values and a blank `entryFxId`.
  const currentStay = createMember({ avatar: '', background: '', storyCount: 0 });
  expect(shownAfter(earlierStay, currentStay)).toEqual(shownAfter(currentStay));
});
