import { translations } from '../i18n/translations';
import { model } from '../model/model';
import { platform } from '../platform/platform';
import { tryWithTimeout } from '../platform/try_with_timeout';
import { deviceIdentity } from '../remote/device_identity';
import { followIgnored } from '../session/members/ignoring';
import { notifications } from '../session/notifications';
import {
  cacheLanguage,
  languageToPrepare,
  shouldPromptForLanguage,
} from '../settings/initial_language';
import { loadPersonalSettings } from '../settings/personal_settings';
import { startBackKey } from '../ui/back';
import { followFocus } from '../ui/focus_management';
import { adaptToKeyboard } from '../ui/soft_keyboard';
import { followTaps } from '../ui/tap_tracking';
import { ignoreDroppedFiles } from './ignore_dropped_files';
import { openNotification } from './notification_taps';

/** Everything that should be done before the first screen appears. */
const steps: readonly (() => unknown)[] = [
  startBackKey,
  followTaps,
  followFocus,
  adaptToKeyboard,
  ignoreDroppedFiles,
  loadPersonalSettings,
  // Not awaited, because the user may take any amount of time to answer the permission prompt.
  () => void tryWithTimeout(() => notifications.init(openNotification)),
  () =>
    platform.phone.onForegroundChange((isInForeground) => {
      model.isAppInForeground = isInForeground;
    }),
  () =>
    platform.liveSound.onBlockedChange((isBlocked) => {
      model.isSoundBlocked = isBlocked;
    }),
  () => void tryWithTimeout(followIgnored),
  identifyDevice,
  applyChosenLanguage,
];

/** Runs all steps concurrently. A step that fails or times out doesn't stop the others: the app always opens. */
export async function runInitSteps(): Promise<void> {
  await Promise.all(steps.map((step) => tryWithTimeout(step)));
}

/** Switches to the user's chosen language. The app starts in the cached one, which may be outdated. */
async function applyChosenLanguage(): Promise<void> {
  const language = await tryWithTimeout(languageToPrepare);
  // Reading the language has timed out. Applying it later could undo a newer choice.
  if (!language) return;
  if (!(await shouldPromptForLanguage())) cacheLanguage(language);
  await translations.use(language);
}

async function identifyDevice(): Promise<void> {
  await deviceIdentity.initialize();
  model.advertisingId = model.installId || model.trustKey;
}
