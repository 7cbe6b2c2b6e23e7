/*
 * Checks directly on the shared `model`, without a connection, how the server's member data and
 * authority change the user's rank, rights and name, starting each time from a reset room.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../model/model';
import { applyOwnAuthority, isOwnMember, syncOwnMember } from './own_member';

beforeEach(() => {
  model.resetRoom();
  model.ownNickname = 'Nour';
  model.ownNameId = 5;
});

test.each([
  [{ rank: 10 }, 10, '1111111111111111'],
  [{ rank: 3, sla7yat: '1010' }, 3, '1010000000000000'],
  [{ rank: 3, source: 'master', sla7yat: '0x1-0' }, 3, '0101111111111111'],
  [{ type: '7', sla7yat: '01'.repeat(10) }, 7, '0101010101010101'],
  [{ rank: 2 }, 2, 'as before'],
  [{}, 0, 'as before'],
])('the authority %j gives the user the rank %i and the rights %s', (authority, rank, rights) => {
  model.room.ownRights = 'as before';
  applyOwnAuthority(authority);
  expect([model.room.ownRank, model.room.ownRights]).toEqual([rank, rights]);
});

test('a member list can reduce the rights of an admin, but not those of the owner', () => {
  const rightsAs = (rank: number) => {
    // Rank 3 first gets '11' padded with zeros, and then the list's '10' replaces it. Rank 10
    // counts as full authority, so '11' is filled up with ones and '10' is ignored.
    syncOwnMember(5, {}, { rights: '10' }, { rank, sla7yat: '11' });
    return model.room.ownRights;
  };
  expect([rightsAs(3), rightsAs(10)]).toEqual(['10'.padEnd(16, '0'), '1'.repeat(16)]);
});

test('a nickname identifies the user only until their id is known', () => {
  expect(isOwnMember(6, 'NOUR')).toBe(false);
  model.ownNameId = 0;
  expect(isOwnMember(6, ' NOUR ')).toBe(true);
});

test.each([
  ['<b>Abu&nbsp;Ali</b>', 'Abu  Ali'],
  ['Abu  Ali', 'Abu  Ali'],
  ['ABU ALI', 'ABU ALI'],
  ['Abu Omar', 'Abu Omar'],
  ['', 'Abu  Ali'],
])(
  'after entering as "Abu  Ali", a user whom the server calls %j uses the name %j the next time',
  (nickname, name) => {
    // With repeated spaces collapsed, this name equals the decoded form of the first two
    // nicknames, so the typed spelling stays. 'ABU ALI' differs in case and replaces it.
    model.ownNickname = 'Abu  Ali';
    syncOwnMember(5, { nickname }, {});
    expect(model.ownNickname).toBe(name);
  },
);
