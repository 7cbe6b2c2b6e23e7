/*
 * Checks which changes alter a device's keys, how the app store is derived, and what the host info
 * contains. Each test starts with a new fake platform, which stands for a device that has never
 * run the app. The model isn't replaced along with it.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../model/model';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { deviceIdentity } from './device_identity';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
});

test('a device keeps its reputation key, even if the app version or the reported hardware changes', async () => {
  const first = await deviceIdentity.collect();
  expect(first.installId).toMatch(/^kq_[0-9a-f]+_[0-9a-f]+$/);
  expect(first.trustKey).toMatch(/^[0-9a-f]{64}$/);
  expect(await deviceIdentity.collect()).toEqual(first);

  // The version is hashed into trustKey but not into reputationKey, so an update may change only
  // the first.
  device.device.package = { ...device.device.package, version: '2.0.0' };
  const updated = await deviceIdentity.collect();
  expect(updated.trustKey).not.toBe(first.trustKey);
  expect(updated.reputationKey).toBe(first.reputationKey);

  // The hints are among the facts behind reputationKey. It stays equal here because it was stored
  // by the first call and isn't computed again.
  device.device.hints = { model: 'Test phone', processors: 5 };
  expect((await deviceIdentity.collect()).reputationKey).toBe(first.reputationKey);
});

test('two devices that report identical hardware get different keys', async () => {
  // Without a secure page the key is the stored random part itself, which also has 64 hex digits,
  // so both cases must match the same pattern.
  for (const isPageSecure of [true, false]) {
    const keys = new Set<string>();
    for (let count = 0; count < 2; count++) {
      device = fakePlatform();
      setPlatform(device);
      device.device.isPageSecure = isPageSecure;
      const { reputationKey } = await deviceIdentity.collect();
      expect(reputationKey).toMatch(/^[0-9a-f]{64}$/);
      expect((await deviceIdentity.collect()).reputationKey).toBe(reputationKey);
      keys.add(reputationKey);
    }
    expect(keys.size).toBe(2);
  }
});

// An installer without a known store name is its own source. With no installer at all, the flag
// for devices that aren't physical decides between "unknown" and "sideload".
test.each([
  ['com.android.vending', true, 'google_play', 'google_play_store'],
  ['com.sec.android.app.samsungapps', true, 'galaxy_store', 'samsung_galaxy_store'],
  ['org.other', true, 'sideload_unknown', 'org.other'],
  ['', true, 'sideload_unknown', 'sideload'],
  ['', false, 'unknown', 'unknown'],
])(
  'derives the app store from the installer "%s" (physical device: %s)',
  async (installerStore, physical, channel, source) => {
    device.device.package = { ...device.device.package, installerStore };
    device.device.hints = { isPhysicalDevice: physical };
    expect((await deviceIdentity.collect()).payload).toMatchObject({
      store_channel: channel,
      distribution_source: source,
      flags: physical ? [] : ['not_physical'],
    });
  },
);

test('the host info contains the device data collected at startup', async () => {
  // The tests above call only collect, which doesn't write to the model, so there is no payload
  // yet.
  expect(deviceIdentity.hostInfo()).toBe('');
  device.device.hints = { model: 'هاتف' };
  await deviceIdentity.initialize();
  const [, encoded] = deviceIdentity.hostInfo().split('KQ2:');
  // The Arabic model name shows that text outside Latin-1 survives the encoding. phy is null
  // because the hints don't mention isPhysicalDevice.
  expect(JSON.parse(Buffer.from(encoded!, 'base64url').toString())).toMatchObject({
    pv: 2,
    iid: model.installId,
    tk: model.trustKey,
    mdl: 'هاتف',
    phy: null,
  });
});
