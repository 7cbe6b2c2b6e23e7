import { model } from '../model/model';
import { platform } from '../platform/platform';
import { personalSettings } from '../settings/personal_settings';
import { playSound } from '../ui/sounds';
import { type NotificationContent, notifications } from './notifications';

interface Alert {
  /** One of the app's own. */
  readonly sound: string;
  readonly isMuted: boolean;
  /** The user was called too often: this is only there to be found. */
  readonly isSilent?: boolean;
  /**
   * What tells of it outside the app, and inside where it cannot be seen; null for nothing, as for what the user
   * has in front of them. It stays until whoever asks for it here cancels its tag.
   */
  readonly notification: NotificationContent | null;
}

/**
 * Calls the user to what is meant for them, in the ways that they like: the notification does it
 * while they are away from the app, and else, or where none may be shown, the app itself.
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
