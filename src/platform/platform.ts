import type { Biometrics } from './biometrics';
import type { Clock } from './clock';
import type { Connectivity } from './connectivity';
import type { DeviceFacts } from './device';
import type { DeviceStorage } from './device_storage';
import type { InstanceLocks } from './instance_locks';
import type { LiveMedia } from './live_media';
import type { LiveSound } from './live_sound';
import type { LockScreenControls } from './lock_screen_controls';
import type { Network } from './network';
import type { LocalNotifications, Messaging } from './notifications';
import type { Phone } from './phone';
import type { Purchases } from './purchases';

/** Everything that the app needs from the device it runs on. */
export interface Platform {
  readonly clock: Clock;
  readonly storage: DeviceStorage;
  readonly network: Network;
  readonly connectivity: Connectivity;
  readonly device: DeviceFacts;
  readonly notifications: LocalNotifications;
  readonly messaging: Messaging;
  /** The controls on the lock screen; null if the device doesn't support them. */
  readonly lockScreenControls: LockScreenControls | null;
  readonly phone: Phone;
  readonly biometrics: Biometrics;
  readonly liveSound: LiveSound;
  readonly liveMedia: LiveMedia;
  readonly instanceLocks: InstanceLocks;
  readonly purchases: Purchases;
}

/** The current device: the browser, or a fake device in tests. Set at startup. */
export let platform: Platform;

export function setPlatform(device: Platform): void {
  platform = device;
}
