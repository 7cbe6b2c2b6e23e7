import { expect, test, vi } from 'vitest';
import { en } from '../../i18n/en';
import { model } from '../../model/model';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { showNotice } from '../../ui/snack_bars';
import { muteOwnMic } from '../mic/mic_mutes';
import { lostTurn } from '../mic/testing';
import { followOpenMicrophone } from './one_open_microphone';

vi.mock('../../ui/snack_bars');

test('a reloaded tab stays muted while the user speaks in another tab, and says so', async () => {
  const device = fakePlatform();
  setPlatform(device);
  const { clock, instanceLocks } = device;
  instanceLocks.heldElsewhere.add('microphone');
  model.room.ownTurn = lostTurn();
  followOpenMicrophone();
  await clock.advance(0);
  expect([model.room.isOwnMicMuted, [...instanceLocks.heldElsewhere]]).toEqual([
    true,
    ['microphone'],
  ]);
  muteOwnMic(false);
  await clock.advance(0);
  expect([model.room.isOwnMicMuted, [...instanceLocks.heldElsewhere]]).toEqual([false, []]);
  expect(vi.mocked(showNotice).mock.calls).toEqual([['', en.mic_open_elsewhere]]);
});
