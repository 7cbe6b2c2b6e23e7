/*
 * Drives the shared appLock on a fake device, whose storage, clock and biometrics the tests
 * control. The lock is one object for all tests, so each test starts with a new device and a
 * removed lock.
 */
import { beforeEach, expect, test } from 'vitest';
import { type FakePlatform, fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { appLock } from './app_lock';

let device: FakePlatform;

beforeEach(async () => {
  device = fakePlatform();
  setPlatform(device);
  // Needs the new platform to be set first, since it opens that platform's storage. It also resets
  // isOpen, which would otherwise carry over from the previous test.
  await appLock.remove();
});

test("changing the PIN writes to the storage only once, and doesn't turn off biometric unlocking", async () => {
  expect(await appLock.openWithPin('')).toBe(false);
  await appLock.setPin('111111');
  expect(await appLock.turnOnBiometrics()).toBe(true);
  const { writes } = device.storage.encryptedArea('auth_box');
  const before = writes.length;
  await appLock.setPin('222222');
  // Salt, hash and biometrics are one stored value, so a failed write can't pair a new salt with
  // an old hash.
  expect(writes).toHaveLength(before + 1);
  appLock.isOpen = false;
  expect(await appLock.openWithPin('111111')).toBe(false);
  expect(appLock.isOpen).toBe(false);
  expect(await appLock.openWithPin('222222')).toBe(true);
  expect(await appLock.state()).toEqual({ hasPin: true, hasBiometrics: true, isSlow: false });
});

test("after five wrong PINs, each attempt is delayed, and simultaneous attempts don't bypass the delay", async () => {
  const areWaiting = (count: number) => expect.poll(() => device.clock.pending).toBe(count);
  await appLock.setPin('111111');
  for (let wrong = 0; wrong < 5; wrong++) expect(await appLock.openWithPin('000000')).toBe(false);
  // Of two attempts at the same time, only the last one is checked, after its full delay.
  const tries = [appLock.openWithPin('111111')];
  // The first attempt must have stored its count of 6 before the second one reads it. The second
  // then stores 7 and waits 2000 ms instead of 1000.
  await areWaiting(1);
  tries.push(appLock.openWithPin('111111'));
  await areWaiting(2);
  await device.clock.advance(1999);
  // The first attempt woke after 1000 ms, found 7 stored instead of its own 6, and gave up without
  // checking its correct PIN.
  await areWaiting(1);
  await device.clock.advance(1);
  expect(await Promise.all(tries)).toEqual([false, true]);
  // The correct PIN has reset the count to 0, so this attempt finishes without the clock being
  // advanced.
  expect(await appLock.openWithPin('000000')).toBe(false);
});

test('biometrics can be turned on only if there is a PIN and the phone recognizes the user', async () => {
  expect(await appLock.turnOnBiometrics()).toBe(false);
  expect(device.biometrics.checks).toBe(0);
  await appLock.setPin('111111');
  device.biometrics.recognizes = false;
  expect(await appLock.turnOnBiometrics()).toBe(false);
  device.biometrics.recognizes = true;
  await appLock.turnOnBiometrics();
  expect(await appLock.openWithBiometrics()).toBe(true);
  await appLock.turnOffBiometrics();
  expect(await appLock.openWithBiometrics()).toBe(false);
});
