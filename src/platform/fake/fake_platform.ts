/*
 * Assembles one object from the separate fakes, with a clock that the network shares. Network
 * timeouts therefore run on fake time, which the test advances. Each call makes new fakes, so
 * tests that call it separately share no recorded state through them.
 */
import type { Platform } from '../platform';
import { FakeBiometrics } from './biometrics';
import { FakeClock } from './clock';
import { FakeConnectivity } from './connectivity';
import { FakeDevice } from './device';
import { FakeDeviceStorage } from './device_storage';
import { FakeInstanceLocks } from './instance_locks';
import { FakeLiveMedia } from './live_media';
import { FakeLiveSound } from './live_sound';
import { FakeLockScreenControls } from './lock_screen_controls';
import { FakeNetwork } from './network';
import { FakeMessaging, FakeNotifications } from './notifications';
import { FakePhone } from './phone';
import { FakePurchases } from './purchases';

/**
 * Creates a fake device that the test controls completely:
 *
 *     const device = fakePlatform();
 *     setPlatform(device);
 *     device.network.onHttp = () => reply({ ok: true });
 *     await device.clock.advance(60_000);
 */
export function fakePlatform() {
  const clock = new FakeClock();
  return {
    clock,
    storage: new FakeDeviceStorage(),
    network: new FakeNetwork(clock),
    connectivity: new FakeConnectivity(),
    device: new FakeDevice(),
    notifications: new FakeNotifications(),
    messaging: new FakeMessaging(),
    lockScreenControls: new FakeLockScreenControls(),
    phone: new FakePhone(),
    biometrics: new FakeBiometrics(),
    liveSound: new FakeLiveSound(),
    liveMedia: new FakeLiveMedia(),
    instanceLocks: new FakeInstanceLocks(),
    purchases: new FakePurchases(),
  } satisfies Platform;
}

/**
 * Derived from the function instead of `Platform`, so that it keeps the concrete fake classes and
 * their test-only members, such as `network.onHttp`. `satisfies` checks the object without
 * widening it.
 */
export type FakePlatform = ReturnType<typeof fakePlatform>;
