import type { Platform } from '../platform';
import { WebBiometrics } from './biometrics';
import { WebBoxes } from './boxes';
import { WebClock } from './clock';
import { WebConnectivity } from './connectivity';
import { WebCopies } from './copies';
import { WebDevice } from './device';
import { WebLiveMedia } from './live_media';
import { WebLiveSound } from './live_sound';
import { WebNetwork } from './network';
import { NoMessaging, WebNotifications } from './notifications';
import { readPageSettings } from './page_settings';
import { WebPhone } from './phone';
import { NoPurchases } from './purchases';
import { WebRoomDisplay } from './room_display';

/** The browser as the client's device. It is there at once; what needs time is awaited where used. */
export function webPlatform(): Platform {
  const clock = new WebClock();
  const { appBuild, ...servers } = readPageSettings();
  const network = new WebNetwork(clock, servers);
  return {
    clock,
    boxes: new WebBoxes(),
    network,
    connectivity: new WebConnectivity(),
    device: new WebDevice(appBuild),
    notifications: new WebNotifications(),
    messaging: new NoMessaging(),
    roomDisplay: WebRoomDisplay.isThere
      ? new WebRoomDisplay((url) => network.pictureSource(url))
      : null,
    phone: new WebPhone(),
    biometrics: new WebBiometrics(),
    liveSound: new WebLiveSound(),
    liveMedia: new WebLiveMedia(),
    copies: new WebCopies(),
    purchases: new NoPurchases(),
  };
}
