import { expect, test } from 'vitest';
import { model } from '../../model/model';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { muteOwnMic } from '../mic/mic_mutes';
import { lostTurn } from '../mic/testing';
import { followOpenMicrophone } from './one_open_microphone';

test('a reloaded tab stays muted while the user speaks in another tab', async () => {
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
});
