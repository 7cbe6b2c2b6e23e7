/*
 * Checks on a fake device with a manual clock that the 180 ms gap applies to the sound file, not
 * to the name asked for.
 */
import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { playSound } from './sounds';

test('does not repeat a sound that has just been played', async () => {
  const device = fakePlatform();
  setPlatform(device);
  void playSound(' JOIN ');
  void playSound('add');
  void playSound('del');
  // At 179 ms `add` is still skipped. Skipped calls don't restart the gap, so `mic_start` plays
  // the same file at 180 ms.
  await device.clock.advance(179);
  void playSound('add');
  await device.clock.advance(1);
  void playSound('mic_start');
  void playSound('something else');
  expect(device.phone.sounds.map((sound) => sound.asset)).toEqual([
    'waves/add.wav',
    'waves/del.wav',
    'waves/add.wav',
    'waves/online.wav',
  ]);
});
