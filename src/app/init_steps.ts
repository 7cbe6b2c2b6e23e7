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
import { openNotification } from './notification_taps';

/** Everything that should be done before the user sees the first screen. */
const steps: readonly (() => unknown)[] = [
  startBackKey,
  followTaps,
  followFocus,
  adaptToKeyboard,
  loadPersonalSettings,
  // Not awaited: it may ask the user for permission, which can take any time.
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
  correctLanguage,
];

/** Runs all steps concurrently. A step that fails or times out doesn't stop the others: the app always opens. */
export async function runInitSteps(): Promise<void> {
  await Promise.all(steps.map((step) => tryWithTimeout(step)));
}

/** The app starts in the cached language, which may no longer be the chosen one. */
async function correctLanguage(): Promise<void> {
  const language = await tryWithTimeout(languageToPrepare);
  // Timed out: applying the language later could undo a newer choice of the user.
  if (!language) return;
  if (!(await shouldPromptForLanguage())) cacheLanguage(language);
  await translations.use(language);
}

async function identifyDevice(): Promise<void> {
  await deviceIdentity.initialize();
  model.advertisingId = model.installId || model.trustKey;
}
