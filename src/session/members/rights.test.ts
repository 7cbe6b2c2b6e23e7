/*
 * Checks the functions of `rights.ts` against tables of ranks, rights, authority sources and room
 * settings. They read the shared `model`, so each test first puts the user's authority there with
 * `become` or `applyOwnAuthority`, adjusts the room with `setRoom` where needed, and then compares
 * the answers.
 */
import { beforeEach, expect, test } from 'vitest';
import { UNKNOWN_LOOK } from '../../model/look';
import { model } from '../../model/model';
import type { Policy, RoomSettings } from '../../model/room_settings';
import { applyOwnAuthority } from '../own_member';
import { addMember, TestRoom } from '../testing';
import {
  canModerate,
  canOpenPrivateWith,
  canSendAnnouncement,
  canSendWarningTo,
  canUseModerationAction,
  canWarnWhenBlocked,
  isStaff,
  type ModerationAction,
  photoRefusalReason,
} from './rights';

beforeEach(() => {
  new TestRoom();
});

/** Gives the user this rank, and the rights at these positions. */
function become(rank: number, rights: readonly number[] = [], source = ''): void {
  model.room.ownRank = rank;
  // The index is the position in `RIGHT_NAMES`: `[2]` gives `0010000000000000`, which
  // `hasRight('kick')` reads as granted.
  model.room.ownRights = Array.from({ length: 16 }, (_, i) => (rights.includes(i) ? 1 : 0)).join(
    '',
  );
  model.room.ownAuthority = { rank, source };
}

function setRoom(settings: Partial<RoomSettings>): void {
  model.room.settings = { ...model.room.settings, ...settings };
}

const ALL: readonly ModerationAction[] = [
  'kick',
  'mute',
  'block_pc',
  'band_pc',
  'mic_time_reset',
  'mic_pull',
  'final_ban',
  'black_ban',
  'software_ban',
];
const ROOM_ACTIONS = 'kick mute block_pc mic_time_reset mic_pull';
/**
 * Positions 0 to 6 run from `banDevice` to `unban`. Ranks 0 and 1 get no action even with them,
 * because `requiresRight` also demands rank 2.
 */
const WITH_ALL_RIGHTS = [0, 1, 2, 3, 4, 5, 6];

// Rank 7 gets `band_pc` by rank alone, as no rule reads position 6. From rank 8 the room actions
// need no rights, but the last three bans in `ALL` also need the source `color_server`, so an
// `owner` of rank 10 lacks them.
test.each<[number, readonly number[], string, string]>([
  [0, WITH_ALL_RIGHTS, '', ''],
  [1, WITH_ALL_RIGHTS, '', ''],
  [2, [], '', ''],
  [2, [2], '', 'kick'],
  [3, [0, 1], '', 'mute block_pc'],
  [5, [4], '', 'mic_pull'],
  [5, [3], '', 'mic_time_reset'],
  [6, [], '', ''],
  [7, [6], 'root_data', 'band_pc'],
  [8, [], '', `${ROOM_ACTIONS} band_pc`],
  [8, [], 'color_server', `${ROOM_ACTIONS} band_pc final_ban`],
  [9, [], 'color_server', ALL.filter((action) => action !== 'software_ban').join(' ')],
  [10, [], 'owner', `${ROOM_ACTIONS} band_pc`],
  [10, [], 'color_server', ALL.join(' ')],
])(
  'the allowed moderation actions depend on the user\'s authority: rank %i with the rights %j from "%s" allows "%s"',
  (rank, rights, source, allowed) => {
    become(rank, rights, source);
    const offered = ALL.filter((action) => canUseModerationAction(action));
    // Splitting an empty string gives one empty item, which `filter(Boolean)` drops. Both sides
    // are sorted because the order within a row has no meaning.
    expect(offered.toSorted()).toEqual(allowed.split(' ').filter(Boolean).toSorted());
  },
);

// Rank 11 fails against 10 because nobody can moderate a member with the owner's rank, and rank 1
// fails because moderating starts at rank 2.
test.each([
  [5, 4, false],
  [6, 5, true],
  [3, 3, false],
  [11, 10, false],
  [2, 0, true],
  [1, 0, false],
])(
  'users can moderate only members with a lower rank, and no fellow masters: rank %i on rank %i is %s',
  (ownRank, rank, expected) => {
    become(ownRank);
    expect(canModerate(addMember(9, 'Sara', { rank }))).toBe(expected);
  },
);

test.each<[Policy, number, boolean, boolean]>([
  // Private chat policy, the user's rank, whether there is a conversation, whether private chat is offered
  ['everybody', 0, false, true],
  ['members', 0, false, false],
  ['members', 0, true, true],
  ['members', 1, false, true],
  ['admins', 1, false, false],
  ['admins', 1, true, true],
  ['admins', 2, false, true],
  ['nobody', 10, true, false],
])(
  "private chat depends on the room setting (%s), the user's rank (%i) and an existing conversation (%s): %s",
  (privatePolicy, rank, isKnown, offered) => {
    become(rank);
    setRoom({ privatePolicy });
    expect(canOpenPrivateWith(addMember(9, 'Sara'), isKnown)).toBe(offered);
    // Id 5 is the user's own, so this is refused whatever the policy.
    expect(canOpenPrivateWith(addMember(5, 'Nour'), isKnown)).toBe(false);
  },
);

test('an admin without any rights can still warn members, unless the room blocks warnings', () => {
  const sara = addMember(9, 'Sara');
  const nour = addMember(5, 'Nour');
  become(2);
  expect([canSendWarningTo(sara), canSendWarningTo(nour)]).toEqual([true, false]);
  setRoom({ warningsBlocked: true });
  expect(canSendWarningTo(sara)).toBe(false);
  become(8, [], 'color_server');
  expect([canSendWarningTo(sara), canSendWarningTo(nour)]).toEqual([true, false]);
});

// `announce` is at position 5, so a 1 at position 4 isn't enough. Rank 9 announces without rights,
// but an `owner` gets past the block only from rank 10.
test.each([
  [{ rank: 3, sla7yat: '000010' }, false, false],
  [{ rank: 3, sla7yat: '000001' }, true, false],
  [{ rank: 8, source: 'Color_Server' }, true, true],
  [{ rank: 9, source: 'owner' }, true, false],
])(
  'the authority %j allows announcements: %s, and warnings in rooms that block them: %s',
  (authority, announces, bypasses) => {
    applyOwnAuthority(authority);
    expect([canSendAnnouncement(), canWarnWhenBlocked()]).toEqual([announces, bypasses]);
  },
);

test('rights from one room do not apply in the next', () => {
  applyOwnAuthority({ rank: 10 });
  // Rank 10 needs no right to announce, so the refusal below shows that the rank itself is gone.
  model.resetRoom();
  expect(canSendAnnouncement()).toBe(false);
});

test.each([
  [0, false],
  [1, false],
  [2, true],
  [10, true],
  [11, false],
])('users with a rank from admin to owner count as staff: for rank %i this is %j', (rank, may) => {
  become(rank);
  expect(isStaff()).toBe(may);
});

test.each([
  [0, 0, 'Only members of this room with a protected name can send photos.'],
  [0, 5, 'Only members of this room with a protected name can send photos.'],
  [1, 0, 'You need a protected name to use this feature.'],
  [1, 1, ''],
  [6, 0, ''],
])(
  'most members need a protected name to send photos: rank %i with a name of tier %i is told %j',
  (rank, tier, reason) => {
    become(rank);
    // Only ranks 1 to 5 depend on this tier: rank 0 is refused before it is read, and rank 6 is
    // exempt.
    model.lastKnownLook = { ...UNKNOWN_LOOK, tier };
    expect(photoRefusalReason()).toBe(reason);
  },
);
