import type {
  LocalNotifications,
  Messaging,
  NotificationRequest,
  PushedMessage,
} from '../notifications';

export class FakeNotifications implements LocalNotifications {
  /** All notifications in order, including those that were canceled or replaced later. */
  readonly shown: NotificationRequest[] = [];
  private displayed: readonly NotificationRequest[] = [];
  permission = true;
  /** The payload of the notification that launched the app; null if none did. */
  launch: string | null = null;
  private onTap: (payload: string) => void = () => {};

  async initialize(onTap: (payload: string) => void): Promise<void> {
    this.onTap = onTap;
  }

  async launchPayload(): Promise<string | null> {
    return this.launch;
  }

  async requestPermission(): Promise<boolean> {
    return this.permission;
  }

  async show(notification: NotificationRequest): Promise<void> {
    if (!this.permission) throw new Error('Notifications are not allowed');
    this.shown.push(notification);
    await this.cancel((tag) => tag === notification.tag);
    this.displayed = [...this.displayed, notification];
  }

  async cancel(isOver: (tag: string) => boolean): Promise<void> {
    this.displayed = this.displayed.filter(({ tag }) => !isOver(tag));
  }

  /** The titles of the notifications that are still displayed. */
  get tray(): readonly string[] {
    return this.displayed.map(({ title }) => title);
  }

  /** Simulates a tap on a notification with this payload. */
  tap(payload: string): void {
    this.onTap(payload);
  }
}

export class FakeMessaging implements Messaging {
  /** While set, the device doesn't support push messages, and all requests reject with this error. */
  failure: Error | null = null;
  permission = true;
  initial: PushedMessage | null = null;

  /** Simulate that the push service delivers a message, or that the user opens one. */
  arrive: (message: PushedMessage) => void = () => {};
  open: (message: PushedMessage) => void = () => {};

  async initialize(): Promise<void> {
    this.replyWith(undefined);
  }

  async requestPermission(): Promise<boolean> {
    return this.replyWith(this.permission);
  }

  async initialMessage(): Promise<PushedMessage | null> {
    return this.replyWith(this.initial);
  }

  onForegroundMessage(listener: (message: PushedMessage) => void): void {
    this.arrive = listener;
  }

  onMessageOpened(listener: (message: PushedMessage) => void): void {
    this.open = listener;
  }

  private replyWith<T>(value: T): T {
    if (this.failure) {
      throw this.failure;
    }
    return value;
  }
}
