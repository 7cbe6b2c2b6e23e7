/*
 * Drives `keepAlive` against a fake device and checks the answers it returns or the calls that
 * reach the device. The media state lives in the `keepAlive` module, not in the device, so it
 * carries over from one test to the next.
 */
import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { usePlatform } from '../platform/platform';
import { keepAlive } from './keep_alive';

test('A phone that fails or says nothing has said no', async () => {
  const device = usedDevice();
  device.keepAlive.answers.set('isIgnoringBatteryOptimizations', undefined);
  expect(await keepAlive.isIgnoringBatteryOptimizations()).toBe(false);
  expect(await keepAlive.requestIgnoreBatteryOptimizations()).toBe(false);
});

test('Microphone and camera are told together until the room is left', async () => {
  const device = usedDevice();
  await keepAlive.setMediaState({ micActive: true });
  await keepAlive.setMediaState({ cameraActive: true });
  // Stopping resets both flags, so the camera call after it reports `micActive: false` although
  // the microphone was never switched off by itself.
  await keepAlive.stop();
  await keepAlive.setMediaState({ cameraActive: true });
  expect(device.keepAlive.calls.map(({ args }) => args)).toEqual([
    { micActive: true, cameraActive: false },
    { micActive: true, cameraActive: true },
    {},
    { micActive: false, cameraActive: true },
  ]);
});

test('The question about the battery is asked until the phone has opened it once', async () => {
  const device = usedDevice();
  const question = 'requestIgnoreBatteryOptimizations';
  for (const opens of [false, true, true]) {
    device.keepAlive.answers.set(question, opens);
    await keepAlive.requestProtectionOnce();
  }
  // Round one opens nothing and stores nothing, round two opens the question and stores that,
  // round three finds the mark and doesn't ask: two calls.
  expect(device.keepAlive.calls.filter(({ method }) => method === question)).toHaveLength(2);
});

function usedDevice() {
  const device = fakePlatform();
  usePlatform(device);
  return device;
}
