/** An alert's vibration pattern: alternating vibrations and pauses, in ms. */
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
   * Starts handling taps. `onTap` receives the payload of each tapped notification. If several copies of
   * the app are open, the tap goes to one whose `isForThisCopy` returns true, if there is one.
   */
  initialize(
    onTap: (payload: string) => void,
    isForThisCopy: (payload: string) => boolean,
  ): Promise<void>;
  /** Resolves with the payload of the notification that launched the app, or with null if none did. */
  launchPayload(): Promise<string | null>;
  /**
   * Asks the user for permission and waits for the decision. If the device shows the prompt only after a
   * touch, resolves with false, and the prompt appears at the next touch.
   */
  requestPermission(): Promise<boolean>;
  /** Shows the notification. Rejects if the user doesn't allow notifications. */
  show(notification: NotificationRequest): Promise<void>;
  /**
   * Removes notifications for whose tags `isOver` returns true, even if another copy of the app has
   * shown them.
   */
  cancel(isOver: (tag: string) => boolean): Promise<void>;
}

export interface PushedMessage {
  readonly id: string;
  readonly data: Readonly<Record<string, unknown>>;
  /** The notification to show; undefined if the message contains only data. */
  readonly notification?: { readonly title: string; readonly body: string };
}

/**
 * Push messages from the service. All requests reject if the device or this deployment doesn't support
 * push messages.
 */
export interface Messaging {
  initialize(): Promise<void>;
  requestPermission(): Promise<boolean>;
  initialMessage(): Promise<PushedMessage | null>;
  onForegroundMessage(listener: (message: PushedMessage) => void): void;
  onMessageOpened(listener: (message: PushedMessage) => void): void;
}
