/*
 * Checks the permission rules against a new TestRoom before every case. The user's rank, rights
 * and source go into the shared model through become, and the rules read them back with
 * ownAuthority unless a test passes its own rank. Member 5, Nour, is the user, so what is meant
 * for other people must be refused there.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../../../model/model';
import { addMember, TestRoom } from '../../../session/testing';
import {
  canModerateTarget,
  canOpenAdminFor,
  canOpenPrivateWith,
  canSendWarningTo,
  canUseModerationAction,
  type ModerationAction,
  ownAuthority,
} from './permissions';

beforeEach(() => {
  new TestRoom();
});

/** "1" at each of these places, as the server writes rights. */
function become(rank: string, rights: readonly number[] = [], source = ''): void {
  model.room.MyRank = rank;
  // The position in the string is the right: become('2', [2]) writes "0010000000000000", and the
  // rule for a kick looks for "1" at index 2.
  model.room.MySla7yat = Array.from({ length: 16 }, (_, i) => (rights.includes(i) ? 1 : 0)).join(
    '',
  );
  model.room.selfAuthority = { rank, source };
}

const ALL: readonly ModerationAction[] = [
  'kick',
  'mute',
  'block_pc',
  'unblock_ip',
  'band_pc',
  'unband_pc',
  'mic_time_reset',
  'mic_pull',
  'final_ban',
  'final_unban',
  'black_ban',
  'software_ban',
];
/**
 * What rank 10 gets when the rank does not come from the service; rank 8 gets the same without
 * final_unban.
 */
const ROOM_ACTIONS =
  'kick mute block_pc unblock_ip band_pc unband_pc mic_time_reset mic_pull final_unban';
const WITH_ALL_RIGHTS = [0, 1, 2, 3, 4, 5, 6];

// Rights count from rank 2 on, so rank 1 gets nothing even with all of them, and rank 8 needs
// none.
test.each<[string, readonly number[], string, string]>([
  ['', WITH_ALL_RIGHTS, '', ''],
  ['1', WITH_ALL_RIGHTS, '', ''],
  ['2', [], '', ''],
  ['2', [2], '', 'kick'],
  ['3', [0, 1], '', 'mute block_pc'],
  ['5', [4], '', 'mic_pull'],
  ['5', [3], '', 'mic_time_reset'],
  ['6', [6], '', 'unblock_ip unband_pc'],
  ['7', [6], '', 'unblock_ip band_pc'],
  ['8', [], '', ROOM_ACTIONS.replace(' final_unban', '')],
  ['8', [], 'color_server', `${ROOM_ACTIONS} final_ban`],
  ['9', [], 'color_server', `${ROOM_ACTIONS} final_ban black_ban`],
  ['10', [], 'owner', ROOM_ACTIONS],
  ['10', [], 'color_server', ALL.join(' ')],
])('rank "%s" with the rights %j from "%s" may: %s', (rank, rights, source, allowed) => {
  become(rank, rights, source);
  const offered = ALL.filter((action) => canUseModerationAction(action));
  // Sorted on both sides, so the order in the table is free; filter(Boolean) drops the empty name
  // that splitting an empty text leaves.
  expect(offered.toSorted()).toEqual(allowed.split(' ').filter(Boolean).toSorted());
});

// Ranks 4 and 5 are both masters and cannot act on each other, but 6 can act on 5. Rank 10 is out
// of reach even for 11.
test.each([
  [5, '4', false],
  [6, '5', true],
  [3, '3', false],
  [11, '10', false],
  [2, '', true],
  [1, '0', false],
])('rank %i may act on rank "%s": %s', (rank, UStype, expected) => {
  const target = addMember(9, 'Sara', { UStype });
  expect(canModerateTarget(target, { ...ownAuthority(), rank })).toBe(expected);
});

test.each([
  // who may use private chat, own rank, there is a conversation already
  ['0', '0', false, true],
  ['1', '0', false, false],
  ['1', '0', true, true],
  ['1', '1', false, true],
  ['2', '1', false, false],
  ['2', '1', true, true],
  ['2', '2', false, true],
  ['3', '10', true, false],
])('private chat "%s", rank %s, known peer %s: offered %s', (setting, rank, isKnown, offered) => {
  become(rank);
  model.room.Room_private_set = setting;
  expect(canOpenPrivateWith(addMember(9, 'Sara'), isKnown)).toBe(offered);
  expect(canOpenPrivateWith(addMember(5, 'Nour'), isKnown)).toBe(false);
});

test('an admin without rights can still warn others, unless the room blocks warnings', () => {
  const sara = addMember(9, 'Sara');
  const nour = addMember(5, 'Nour');
  become('2');
  expect([canOpenAdminFor(sara), canOpenAdminFor(nour)]).toEqual([true, false]);
  model.room.Room_alertset = '1';
  expect(canOpenAdminFor(sara)).toBe(false);
  // Room_alertset is still "1" here, so this shows the service passing the block that stopped rank
  // 2.
  become('8', [], 'color_server');
  expect([canSendWarningTo(sara), canSendWarningTo(nour)]).toEqual([true, false]);
});
