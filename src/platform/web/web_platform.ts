import type { Platform } from '../platform';
import { WebBiometrics } from './biometrics';
import { WebBoxes } from './boxes';
import { WebClock } from './clock';
import { WebConnectivity } from './connectivity';
import { WebCopies } from './copies';
import { WebDevice } from './device';
import { WebKeepAlive } from './keep_alive';
import { WebLiveMedia } from './live_media';
import { WebLiveSound } from './live_sound';
import { readServers, WebNetwork } from './network';
import { NoMessaging, WebNotifications } from './notifications';
import { WebPhone } from './phone';
import { NoPurchases } from './purchases';

/** The browser as the client's device. It is there at once; what needs time is awaited where used. */
export function webPlatform(): Platform {
  const clock = new WebClock();
  const network = new WebNetwork(clock, readServers());
  return {
    clock,
    boxes: new WebBoxes(),
    network,
    connectivity: new WebConnectivity(),
    device: new WebDevice(),
    notifications: new WebNotifications(),
    messaging: new NoMessaging(),
    keepAlive: new WebKeepAlive((url) => network.pictureSource(url)),
    phone: new WebPhone(),
    biometrics: new WebBiometrics(),
    liveSound: new WebLiveSound(),
    liveMedia: new WebLiveMedia(),
    copies: new WebCopies(),
    purchases: new NoPurchases(),
  };
}
