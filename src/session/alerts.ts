import { model } from '../model/model';
import { platform } from '../platform/platform';
import { personalSettings } from '../settings/personal_settings';
import type { Data } from '../text/lenient';
import { playSound } from '../ui/sounds';
import { channelOf, notifications } from './notifications';

interface Alert {
  readonly family: Parameters<typeof channelOf>[0];
  /** One of the app's own. */
  readonly sound: string;
  readonly isMuted: boolean;
  /** What tells of it outside the app, and inside where it cannot be seen; null for nothing. */
  readonly notification: {
    readonly tag: string;
    readonly title: string;
    readonly body: string;
    readonly data: Data;
  } | null;
}

/**
 * Calls the user to what somebody has written to them, in the ways that they like: the app itself
 * does it while it is on screen, and else the notification.
 */
export function alertUser({ family, sound, isMuted, notification }: Alert): void {
  const { vibration } = personalSettings;
  const isInForeground = model.isAppInForeground;
  if (isInForeground && !isMuted) void playSound(sound);
  if (isInForeground && vibration) platform.phone.vibrate();
  if (!notification) return;
  const channel = channelOf(family, !isInForeground && !isMuted, !isInForeground && vibration);
  const { tag, title, body, data } = notification;
  void notifications.show(tag, title, body, notifications.payloadFor(data), channel);
}
