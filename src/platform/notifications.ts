/** How long a phone shakes and rests for an alert. */
export const ALERT_PATTERN = [200, 100, 200];

export interface NotificationRequest {
  /** A newer notification of the same tag replaces the older one. */
  readonly tag: string;
  readonly title: string;
  readonly body: string;
  readonly payload: string;
  readonly sound: boolean;
  readonly vibration: boolean;
}

export interface LocalNotifications {
  /**
   * Sets the facility up; `onTap` gets the payload of each tapped notification. Where the app is open
   * several times, that is the copy for which `isForThisCopy` says so, if there is one.
   */
  initialize(
    onTap: (payload: string) => void,
    isForThisCopy: (payload: string) => boolean,
  ): Promise<void>;
  /** The payload of the notification whose tap launched the app, if one did. */
  launchPayload(): Promise<string | null>;
  /**
   * Asks the user and waits for the answer. Where the device lets nobody ask before the user has
   * touched the screen, the answer is false for now and the question follows that touch.
   */
  requestPermission(): Promise<boolean>;
  /** Rejects where the user allows none. */
  show(notification: NotificationRequest): Promise<void>;
  /** Takes away those whose tags say that they are over, also where another copy has shown them. */
  cancel(isOver: (tag: string) => boolean): Promise<void>;
}

export interface PushedMessage {
  readonly id: string;
  readonly data: Readonly<Record<string, unknown>>;
  /** Missing when the message carries data only. */
  readonly notification?: { readonly title: string; readonly body: string };
}

/** Messages pushed by the service. Rejects where the device or the deployment has none. */
export interface Messaging {
  initialize(): Promise<void>;
  requestPermission(): Promise<boolean>;
  initialMessage(): Promise<PushedMessage | null>;
  onForegroundMessage(listener: (message: PushedMessage) => void): void;
  onMessageOpened(listener: (message: PushedMessage) => void): void;
}
