import type { Platform } from '../platform';
import { FakeBiometrics } from './biometrics';
import { FakeBoxes } from './boxes';
import { FakeClock } from './clock';
import { FakeConnectivity } from './connectivity';
import { FakeCopies } from './copies';
import { FakeDevice } from './device';
import { FakeLiveMedia } from './live_media';
import { FakeLiveSound } from './live_sound';
import { FakeNetwork } from './network';
import { FakeMessaging, FakeNotifications } from './notifications';
import { FakePhone } from './phone';
import { FakePurchases } from './purchases';
import { FakeRoomDisplay } from './room_display';

/**
 * A device for tests, every part of it in the test's hands:
 *
 *     const device = fakePlatform();
 *     usePlatform(device);
 *     device.network.onHttp = () => reply({ ok: true });
 *     await device.clock.advance(60_000);
 */
export function fakePlatform() {
  const clock = new FakeClock();
  return {
    clock,
    boxes: new FakeBoxes(),
    network: new FakeNetwork(clock),
    connectivity: new FakeConnectivity(),
    device: new FakeDevice(),
    notifications: new FakeNotifications(),
    messaging: new FakeMessaging(),
    roomDisplay: new FakeRoomDisplay(),
    phone: new FakePhone(),
    biometrics: new FakeBiometrics(),
    liveSound: new FakeLiveSound(),
    liveMedia: new FakeLiveMedia(),
    copies: new FakeCopies(),
    purchases: new FakePurchases(),
  } satisfies Platform;
}

export type FakePlatform = ReturnType<typeof fakePlatform>;
