import {
  ALERT_PATTERN,
  type LocalNotifications,
  type Messaging,
  type NotificationRequest,
} from '../notifications';
import { withTimeout } from './with_timeout';

/** A message from the service worker to the page after a tap on a notification. */
interface TapMessage {
  /**
   * If several pages are open, the service worker first asks each page whether the notification is for
   * it. The pages reply through the port, and one of them then receives the tap.
   */
  readonly type: 'notification_question' | 'notification_tap';
  readonly payload: string;
}

/** If the service worker hasn't started within this time, it never will. */
const START_TIMEOUT_MS = 30_000;

/**
 * The service worker opens the app with this URL parameter, and saves the notification's payload in
 * `TAPPED_CACHE` under the page's URL.
 */
const LAUNCH_PARAMETER = 'notification';
const TAPPED_CACHE = 'tapped_notifications';

/**
 * Shows notifications through the service worker, so that they outlive the page. Each notification has
 * its payload as `data`.
 */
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
      // Browsers don't allow vibration without sound.
      silent: !sound,
      ...(sound && { vibrate: vibration ? ALERT_PATTERN : [] }),
    };
    // On the first visit, the service worker may still be loading.
    const registration = await withTimeout(START_TIMEOUT_MS, navigator.serviceWorker.ready);
    await runExclusively(() => registration.showNotification(title, options));
  }

  async cancel(isOver: (tag: string) => boolean): Promise<void> {
    const registration = await navigator.serviceWorker.getRegistration();
    const shown = await runExclusively(async () => registration?.getNotifications());
    for (const notification of shown ?? []) if (isOver(notification.tag)) notification.close();
  }

  /**
   * Requests permission at the next tap. Browsers reject or hide the prompt unless the user has just
   * touched the page.
   */
  private requestPermissionAtNextTap(): void {
    if (this.isPermissionRequestPending) return;
    this.isPermissionRequestPending = true;
    // Listen on the window, so that the tap's own action runs first. After the prompt, some browsers
    // block further actions of the same tap.
    window.addEventListener('click', () => void Notification.requestPermission(), { once: true });
  }
}

/**
 * Runs the work while no other tab accesses the notifications. If Chromium lists the notifications while
 * it is about to show one, it loses track of the new one, and the app can't remove it any more.
 */
async function runExclusively<Result>(work: () => Promise<Result>): Promise<Result> {
  return navigator.locks.request('notifications', work);
}

/**
 * If a notification has opened the app, returns the page's URL, and removes the launch parameter from
 * the address bar, so that a reload doesn't repeat the tap.
 */
function takeLaunchAddress(): string | null {
  const address = new URL(location.href);
  if (!address.searchParams.has(LAUNCH_PARAMETER)) return null;
  address.searchParams.delete(LAUNCH_PARAMETER);
  const launchAddress = location.href;
  history.replaceState(history.state, '', address);
  return launchAddress;
}

/** Rejects all requests, because no deployment has a push service. */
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
