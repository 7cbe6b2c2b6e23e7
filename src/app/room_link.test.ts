/*
 * Checks that a link to room 8 opens the entry dialog for a user who is outside, and leaves a user
 * at the door of room 7 alone, even while they are returning to it after a reload.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DirectoryRoom } from '../model/directory';
import { type AtDoor, cutOff, type JoinState, OUTSIDE } from '../model/join_state';
import { model } from '../model/model';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { navigation } from '../ui/navigation';
import { openLinkedRoom } from './room_link';

/**
 * Hoisted, because vitest moves `vi.mock` above the imports, and its factory needs this function
 * by then.
 */
const showEntryDialog = vi.hoisted(() => vi.fn());
vi.mock('../screens/entry/entry_dialog', () => ({ showEntryDialog }));

beforeEach(() => {
  vi.clearAllMocks();
  setPlatform(fakePlatform());
  // With room 8 listed, `openLinkedRoom` skips its refresh loop and the waits of 5 seconds.
  model.directory.update([], [{ number: '8' } as DirectoryRoom]);
  navigation.replaceAll('/HomeScr');
});

const AT_DOOR: AtDoor = { kind: 'at the door', message: '', isReturning: false };

test.each<[string, JoinState, number]>([
  ['outside', OUTSIDE, 1],
  ['at the door of another room', AT_DOOR, 0],
  ['returning to the door of another room after a reload', cutOff(AT_DOOR, 'returning'), 0],
])(
  'a link to a room opens its entry dialog only if the user is not waiting at a door: %s',
  async (_, joinState, count) => {
    model.resetRoom();
    Object.assign(model.room, { number: joinState === OUTSIDE ? '' : '7', joinState });
    await openLinkedRoom('8');
    expect(showEntryDialog).toHaveBeenCalledTimes(count);
  },
);
