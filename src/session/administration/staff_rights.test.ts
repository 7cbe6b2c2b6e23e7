/*
 * Checks which administration screens, ranks, rights and bans a user is offered, given their own
 * rank, the flags of their rights and the source of their rank. The tests set that authority
 * through become() and then call the functions directly, so no connection or server reply is
 * involved. The authority lives in the shared model, which is why the room is reset before each
 * test. Rights are given by their index in RIGHT_NAMES, so changing the order of that list changes
 * what these tables mean.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../../model/model';
import { canOpen, canOpenAdministration, RIGHT_NAMES } from '../members/rights';
import { applyOwnAuthority } from '../own_member';
import {
  canBanFromLog,
  canClearLogs,
  canGrantRight,
  canLiftBans,
  canManageRank,
  canSeeServerBans,
} from './staff_rights';

beforeEach(() => model.resetRoom());

/** Gives the user this rank, and the rights with these indexes. */
function become(rank: number, places: readonly number[] = [], source = ''): void {
  // One digit per right, in the order of RIGHT_NAMES: the places [0, 2] give a string that starts
  // with 101 and continues with zeros. Rights that aren't listed are set to 0, so a second
  // become() in the same test takes away the earlier ones.
  const sla7yat = RIGHT_NAMES.map((_, place) => Number(places.includes(place))).join('');
  applyOwnAuthority({ rank, source, sla7yat });
}

test.each<[number, readonly number[], string, string]>([
  [10, [], '', 'staff settings bans entryLog reports'],
  [8, [], '', 'staff bans entryLog reports'],
  [2, [13], '', 'settings'],
  [1, [13], '', ''],
  [1, [7], '', 'entryLog'],
  [2, [8], '', ''],
  [2, [8, 11], '', 'staff'],
  [2, [6], '', 'bans'],
  [2, [14], '', 'reports'],
  [0, [], '', ''],
])(
  'the user\'s authority decides which administration screens open: rank %i with the rights %j from "%s" opens: %s',
  (rank, places, source, expected) => {
    become(rank, places, source);
    const opened = Object.entries(canOpen).filter(([, mayOpen]) => mayOpen());
    expect(opened.map(([part]) => part).join(' ')).toBe(expected);
    expect(canOpenAdministration()).toBe(expected !== '');
  },
);

// Managing a rank takes the right at index 8 and the one for that rank: 8 and 10 open rank 2,
// while 9 to 12 without 8 open nothing. The ranks 0 and 5 have no such right, so even rank 10
// can't manage them.
test.each<[number, readonly number[], readonly number[]]>([
  [10, [], [1, 2, 3, 4]],
  [9, [], []],
  [9, [8, 10], [2]],
  [5, [9, 10, 11, 12], []],
  [3, [8, 9, 12], [1, 4]],
])(
  'a user with the rank %i and the rights %j can manage staff with the ranks %j',
  (rank, places, expected) => {
    become(rank, places);
    expect([0, 1, 2, 3, 4, 5].filter(canManageRank)).toEqual(expected);
  },
);

test("nobody can grant a right that they lack or that the rank can't have", () => {
  const grantable = (rank: number) =>
    RIGHT_NAMES.flatMap((_, place) => (canGrantRight(place, rank) ? [place] : []));
  // Rank 2 can have the first 6 rights, so index 6 is left out, but rank 3 can have the first 8
  // and gets it. Rank 1 can have none. Rank 4 could have them all, but this user lacks the right
  // to manage it.
  become(5, [0, 1, 6, 8, 10, 11]);
  expect([1, 2, 3, 4].map(grantable)).toEqual([[], [0, 1], [0, 1, 6], []]);
  become(10);
  expect(grantable(4)).toHaveLength(RIGHT_NAMES.length);
});

// Higher ranks don't simply include the powers of lower ones: 7 can't lift server bans although 6
// can, and 11 lies above the range that may lift room bans.
test.each([
  // rank, rights, can lift room bans, can lift server bans, can ban from the log, can clear logs
  [2, [], false, false, false, false],
  [2, [0, 6], true, false, true, false],
  [6, [], true, true, false, true],
  [7, [], true, false, false, false],
  [8, [], true, true, true, true],
  [10, [], true, true, true, true],
  [11, [], false, false, true, false],
])(
  'rank %i with the rights %j can lift room bans: %j, lift server bans: %j, ban from the log: %j, clear logs: %j',
  (rank, places, ...expected) => {
    become(rank, places);
    const lifts = [canLiftBans({ atServer: false }), canLiftBans({ atServer: true })];
    expect([...lifts, canBanFromLog(), canClearLogs()]).toEqual(expected);
  },
);

test.each([
  ['owner', true],
  ['color_server', true],
  ['master', false],
])('a user whose rank comes from "%s" can see server bans: %j', (source, may) => {
  become(10, [], source);
  expect(canSeeServerBans()).toBe(may);
});
