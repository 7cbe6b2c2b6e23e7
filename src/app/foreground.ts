import { model } from '../model/model';
import { platform } from '../platform/platform';

/** Publishes when the app comes to the foreground and when it leaves it. */
export function watchForeground(): void {
  platform.phone.onForegroundChange(publishAppForeground);
}

let lastPublished: boolean | null = null;

function publishAppForeground(foreground: boolean): void {
  if (foreground === lastPublished) return;
  lastPublished = foreground;
  model.isAppInForeground = foreground;
}
