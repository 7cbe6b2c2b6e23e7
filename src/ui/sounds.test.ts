import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { usePlatform } from '../platform/platform';
import { mpStart } from './sounds';

test('a sound that has just been played is not played again', async () => {
  const device = fakePlatform();
  usePlatform(device);
  void mpStart(' JOIN ');
  void mpStart('add');
  void mpStart('del');
  await device.clock.advance(179);
  void mpStart('add');
  await device.clock.advance(1);
  void mpStart('mic_start');
  void mpStart('something else');
  expect(device.phone.sounds.map((sound) => sound.asset)).toEqual([
    'waves/add.wav',
    'waves/del.wav',
    'waves/add.wav',
    'waves/online.wav',
  ]);
});
