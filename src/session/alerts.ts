import { model } from '../model/model';
import { platform } from '../platform/platform';
import { personalSettings } from '../settings/personal_settings';
import { playSound } from '../ui/sounds';
import { type NotificationContent, notifications } from './notifications';

interface Alert {
  /** One of the app's own sounds. */
  readonly sound: string;
  readonly isMuted: boolean;
  /** Whether the alert makes no sound or vibration, because the user was alerted too often. */
  readonly isSilent?: boolean;
  /**
   * The notification to show; null if the user already sees what the alert is about, such as a message on
   * screen. The notification stays until the caller cancels its tag.
   */
  readonly notification: NotificationContent | null;
}

/**
 * Alerts the user in the ways that they have chosen. In the background, the notification plays the sound
 * and vibrates (browsers don't vibrate for a silent notification). In the foreground, or if no notification
 * can be shown, the app does this itself.
 */
export async function alertUser(alert: Alert): Promise<void> {
  const { sound, isMuted, isSilent = false, notification } = alert;
  const sounds = !isMuted && !isSilent;
  const vibrates = personalSettings.vibration && !isSilent;
  const isAway = !model.isAppInForeground;
  const style = { sound: isAway && sounds, vibration: isAway && vibrates };
  const shown = notification ? notifications.show(notification, style) : Promise.resolve(false);
  if (isAway && (await shown)) return;
  if (sounds) void playSound(sound);
  if (vibrates) platform.phone.vibrate();
}
