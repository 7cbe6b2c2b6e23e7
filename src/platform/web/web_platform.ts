/*
 * Builds the browser's set of platform services as one object. The clock and the network are
 * created first because they are used twice: the network needs the clock, and the lock screen
 * controls ask the network for the source of each picture. Lock screen controls are null where the
 * browser doesn't support them, so users of the platform must check for that.
 */
import type { Platform } from '../platform';
import { WebBiometrics } from './biometrics';
import { WebClock } from './clock';
import { WebConnectivity } from './connectivity';
import { WebDevice } from './device';
import { WebDeviceStorage } from './device_storage';
import { WebInstanceLocks } from './instance_locks';
import { WebLiveMedia } from './live_media';
import { WebLiveSound } from './live_sound';
import { WebLockScreenControls } from './lock_screen_controls';
import { WebNetwork } from './network';
import { NoMessaging, WebNotifications } from './notifications';
import { readPageSettings } from './page_settings';
import { WebPhone } from './phone';
import { NoPurchases } from './purchases';

/**
 * Creates the platform for browsers. It is available immediately; anything that takes time to load is
 * awaited where it is used.
 */
export function webPlatform(): Platform {
  const clock = new WebClock();
  // appBuild is split off for the device; whatever else the settings hold goes to the network as
  // its servers.
  const { appBuild, ...servers } = readPageSettings();
  const network = new WebNetwork(clock, servers);
  return {
    clock,
    storage: new WebDeviceStorage(),
    network,
    connectivity: new WebConnectivity(),
    device: new WebDevice(appBuild),
    notifications: new WebNotifications(),
    messaging: new NoMessaging(),
    lockScreenControls: WebLockScreenControls.isSupported
      ? new WebLockScreenControls((url) => network.pictureSource(url))
      : null,
    phone: new WebPhone(),
    biometrics: new WebBiometrics(),
    liveSound: new WebLiveSound(),
    liveMedia: new WebLiveMedia(),
    instanceLocks: new WebInstanceLocks(),
    purchases: new NoPurchases(),
  };
}
