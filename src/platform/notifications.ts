/** The vibrations and pauses of an alert, in ms. */
export const ALERT_PATTERN = [200, 100, 200];

export interface NotificationRequest {
  /** A newer notification with the same tag replaces the older one. */
  readonly tag: string;
  readonly title: string;
  readonly body: string;
  readonly payload: string;
  readonly sound: boolean;
  readonly vibration: boolean;
}

export interface LocalNotifications {
  /**
   * Starts handling taps: `onTap` receives the payload of each tapped notification. If the app is open
   * several times, that is the copy whose `isForThisCopy` returns true, if there is one.
   */
  initialize(
    onTap: (payload: string) => void,
    isForThisCopy: (payload: string) => boolean,
  ): Promise<void>;
  /** The payload of the notification whose tap launched the app, null if there was none. */
  launchPayload(): Promise<string | null>;
  /**
   * Asks the user and waits for the decision. If the device shows the prompt only after a touch,
   * resolves with false, and the prompt follows the next touch.
   */
  requestPermission(): Promise<boolean>;
  /** Rejects if the user doesn't allow notifications. */
  show(notification: NotificationRequest): Promise<void>;
  /**
   * Removes the notifications whose tags `isOver` accepts, including those that another copy of the
   * app has shown.
   */
  cancel(isOver: (tag: string) => boolean): Promise<void>;
}

export interface PushedMessage {
  readonly id: string;
  readonly data: Readonly<Record<string, unknown>>;
  /** Missing if the message contains only data. */
  readonly notification?: { readonly title: string; readonly body: string };
}

/** Push messages from the service. All requests reject if the device or the deployment doesn't support them. */
export interface Messaging {
  initialize(): Promise<void>;
  requestPermission(): Promise<boolean>;
  initialMessage(): Promise<PushedMessage | null>;
  onForegroundMessage(listener: (message: PushedMessage) => void): void;
  onMessageOpened(listener: (message: PushedMessage) => void): void;
}
