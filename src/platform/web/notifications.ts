import {
  ALERT_PATTERN,
  type LocalNotifications,
  type Messaging,
  type NotificationRequest,
} from '../notifications';
import { withTimeout } from './with_timeout';

/** What the service worker posts to the page when a notification is tapped. */
interface TapMessage {
  /** It asks each page first, which answers through the port, and then tells one of them. */
  readonly type: 'notification_question' | 'notification_tap';
  readonly payload: string;
}

/** A service worker that has not started by then never will. */
const START_TIMEOUT_MS = 30_000;

/** With it the service worker opens the app. It keeps the payload in this cache, under the address. */
const LAUNCH_PARAMETER = 'notification';
const TAPPED_CACHE = 'tapped_notifications';

/** Notifications of the service worker, which outlive the page. Each carries its payload as `data`. */
export class WebNotifications implements LocalNotifications {
  private readonly launchAddress = takeLaunchAddress();
  private isPermissionRequestPending = false;

  async initialize(
    onTap: (payload: string) => void,
    isForThisCopy: (payload: string) => boolean,
  ): Promise<void> {
    const { serviceWorker } = navigator;
    serviceWorker.addEventListener('message', (event: MessageEvent<TapMessage | undefined>) => {
      const { data, ports } = event;
      if (data?.type === 'notification_tap') onTap(data.payload);
      if (data?.type === 'notification_question')
        ports[0]?.postMessage(isForThisCopy(data.payload));
    });
    serviceWorker.startMessages();
  }

  async launchPayload(): Promise<string | null> {
    if (!this.launchAddress) return null;
    const cache = await caches.open(TAPPED_CACHE);
    const payload = await cache.match(this.launchAddress);
    await cache.delete(this.launchAddress);
    return payload?.text() ?? null;
  }

  async requestPermission(): Promise<boolean> {
    if (Notification.permission !== 'default') return Notification.permission === 'granted';
    if (navigator.userActivation?.isActive) {
      return (await Notification.requestPermission()) === 'granted';
    }
    this.requestPermissionAtNextTap();
    return false;
  }

  async show(notification: NotificationRequest): Promise<void> {
    if (Notification.permission !== 'granted') throw new Error('Notifications are not allowed');
    const { title, body, tag, payload, sound, vibration } = notification;
    const options: NotificationOptions & { renotify: boolean; vibrate?: number[] } = {
      body,
      tag,
      data: payload,
      icon: document.querySelector<HTMLLinkElement>('link[rel=icon]')?.href,
      renotify: true,
      // Browsers allow no vibration without sound.
      silent: !sound,
      ...(sound && { vibrate: vibration ? ALERT_PATTERN : [] }),
    };
    // On a first visit the service worker is still on its way.
    const registration = await withTimeout(START_TIMEOUT_MS, navigator.serviceWorker.ready);
    await runExclusively(() => registration.showNotification(title, options));
  }

  async cancel(isOver: (tag: string) => boolean): Promise<void> {
    const registration = await navigator.serviceWorker.getRegistration();
    const shown = await runExclusively(async () => registration?.getNotifications());
    for (const notification of shown ?? []) if (isOver(notification.tag)) notification.close();
  }

  /** Browsers refuse the question, or hide it, unless the user has just touched the page. */
  private requestPermissionAtNextTap(): void {
    if (this.isPermissionRequestPending) return;
    this.isPermissionRequestPending = true;
    // Once asked, some allow nothing more for the same tap: whatever it was meant for comes first.
    window.addEventListener('click', () => void Notification.requestPermission(), { once: true });
  }
}

/**
 * Asked for its notifications, Chromium forgets one that it is just about to show, and nobody can
 * take that away any more. All tabs have the same notifications, so all of them take turns.
 */
async function runExclusively<Result>(work: () => Promise<Result>): Promise<Result> {
  return navigator.locks.request('notifications', work);
}

/** Makes it a plain one, so that loading the page again doesn't repeat the tap. */
function takeLaunchAddress(): string | null {
  const address = new URL(location.href);
  if (!address.searchParams.has(LAUNCH_PARAMETER)) return null;
  address.searchParams.delete(LAUNCH_PARAMETER);
  const launchAddress = location.href;
  history.replaceState(history.state, '', address);
  return launchAddress;
}

/** No deployment has a push service. */
export class NoMessaging implements Messaging {
  initialize = unavailable;
  requestPermission = unavailable;
  initialMessage = unavailable;
  onForegroundMessage(): void {}
  onMessageOpened(): void {}
}

async function unavailable(): Promise<never> {
  throw new Error('There is no push service');
}
