import {
  ALERT_PATTERN,
  type LocalNotifications,
  type Messaging,
  type NotificationRequest,
} from '../notifications';
import { withTimeout } from './with_timeout';

/** What the service worker sends to the page when a notification is tapped. */
interface TapMessage {
  /**
   * If several pages are open, the service worker first asks each of them whether the notification is
   * for it, and receives the replies through the port. Then it sends the tap to one of them.
   */
  readonly type: 'notification_question' | 'notification_tap';
  readonly payload: string;
}

/** A service worker that hasn't started within this time never will. */
const START_TIMEOUT_MS = 30_000;

/**
 * The service worker opens the app with this parameter. It saves the payload in `TAPPED_CACHE`, under
 * the page's address.
 */
const LAUNCH_PARAMETER = 'notification';
const TAPPED_CACHE = 'tapped_notifications';

/** Notifications of the service worker, which outlive the page. Each contains its payload as `data`. */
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
    // On the first visit, the service worker may still be loading.
    const registration = await withTimeout(START_TIMEOUT_MS, navigator.serviceWorker.ready);
    await runExclusively(() => registration.showNotification(title, options));
  }

  async cancel(isOver: (tag: string) => boolean): Promise<void> {
    const registration = await navigator.serviceWorker.getRegistration();
    const shown = await runExclusively(async () => registration?.getNotifications());
    for (const notification of shown ?? []) if (isOver(notification.tag)) notification.close();
  }

  /** Browsers refuse or hide the prompt unless the user has just touched the page. */
  private requestPermissionAtNextTap(): void {
    if (this.isPermissionRequestPending) return;
    this.isPermissionRequestPending = true;
    // The tap's own action comes first: after the prompt, some browsers allow nothing more for the same tap.
    window.addEventListener('click', () => void Notification.requestPermission(), { once: true });
  }
}

/**
 * If Chromium is asked for its notifications while it is about to show one, it loses track of that
 * one, and the app can't remove it any more. All tabs share the notifications, so they take turns.
 */
async function runExclusively<Result>(work: () => Promise<Result>): Promise<Result> {
  return navigator.locks.request('notifications', work);
}

/**
 * If a notification has opened the app, returns the address, and removes the parameter from it, so
 * that a reload doesn't repeat the tap.
 */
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
