/*
 * Runs the microphone lock against a fake platform: a claim made at startup yields to another tab,
 * while a later unmute takes the lock over.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { en } from '../../i18n/en';
import { model } from '../../model/model';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { snackBars } from '../../ui/snack_bars';
import { muteOwnMic } from '../mic/mic_mutes';
import { lostTurn } from '../mic/testing';
import { followOpenMicrophone } from './one_open_microphone';

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});

afterEach(() => {
  vi.useRealTimers();
});

const shownMessages = () => {
  // Only the faked `setTimeout` moves here; the platform's own clock is advanced separately.
  vi.advanceTimersByTime(200);
  return snackBars.shown.map(({ message }) => message);
};

test('a reloaded tab stays muted while the user speaks in another tab, and says so until they unmute', async () => {
  const device = fakePlatform();
  setPlatform(device);
  const { clock, instanceLocks } = device;
  instanceLocks.heldElsewhere.add('microphone');
  model.room.ownTurn = lostTurn();
  // The turn and the foreign lock must be set up first: the reaction fires at once, with `wasOpen`
  // undefined, so this claim doesn't take over.
  followOpenMicrophone();
  await clock.advance(0);
  expect([model.room.isOwnMicMuted, [...instanceLocks.heldElsewhere]]).toEqual([
    true,
    ['microphone'],
  ]);
  expect(shownMessages()).toEqual([en.mic_open_elsewhere]);
  // Now `wasOpen` is false rather than undefined, so the claim takes over and empties
  // `heldElsewhere`.
  muteOwnMic(false);
  await clock.advance(0);
  expect([model.room.isOwnMicMuted, [...instanceLocks.heldElsewhere]]).toEqual([false, []]);
  expect(shownMessages()).toEqual([]);
});
