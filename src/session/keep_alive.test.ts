import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { usePlatform } from '../platform/platform';
import { AndroidRoomKeepAliveService } from './keep_alive';

test('A phone that fails or says nothing has said no', async () => {
  const { keepAlive } = usedDevice();
  keepAlive.answers.set('isIgnoringBatteryOptimizations', undefined);
  expect(await AndroidRoomKeepAliveService.isIgnoringBatteryOptimizations()).toBe(false);
  expect(await AndroidRoomKeepAliveService.requestIgnoreBatteryOptimizations()).toBe(false);
});

test('Microphone and camera are told together until the room is left', async () => {
  const { keepAlive } = usedDevice();
  await AndroidRoomKeepAliveService.setMediaState({ micActive: true });
  await AndroidRoomKeepAliveService.setMediaState({ cameraActive: true });
  await AndroidRoomKeepAliveService.stop();
  await AndroidRoomKeepAliveService.setMediaState({ cameraActive: true });
  expect(keepAlive.calls.map(({ args }) => args)).toEqual([
    { micActive: true, cameraActive: false },
    { micActive: true, cameraActive: true },
    {},
    { micActive: false, cameraActive: true },
  ]);
});

test('The question about the battery is asked until the phone has opened it once', async () => {
  const { keepAlive } = usedDevice();
  const question = 'requestIgnoreBatteryOptimizations';
  for (const opens of [false, true, true]) {
    keepAlive.answers.set(question, opens);
    await AndroidRoomKeepAliveService.requestProtectionOnce();
  }
  expect(keepAlive.calls.filter(({ method }) => method === question)).toHaveLength(2);
});

function usedDevice() {
  const device = fakePlatform();
  usePlatform(device);
  return device;
}
