import { translations } from '../i18n/translations';
import { model } from '../model/model';
import { bounded } from '../platform/bounded';
import { DEFAULT_BOX } from '../platform/boxes';
import { platform } from '../platform/platform';
import { deviceIdentity } from '../remote/device_identity';
import { followIgnored } from '../session/members/ignoring';
import { notifications } from '../session/notifications';
import { languageToPrepare } from '../settings/initial_language';
import { loadPersonalSettings } from '../settings/personal_settings';
import { startBackKey } from '../ui/back';
import { followTaps } from '../ui/tapping';
import { makeRoomForWriting } from '../ui/writing';
import { openNotification } from './notification_taps';

/** What happens before the first screen, in this order. */
const steps: readonly (() => unknown)[] = [
  startBackKey,
  followTaps,
  makeRoomForWriting,
  () => platform.boxes.open(DEFAULT_BOX),
  () => loadPersonalSettings(),
  // Not awaited: it may ask the user for permission, who may take any time to answer.
  () => void bounded(() => notifications.init(openNotification)),
  () =>
    platform.phone.onForegroundChange((isInForeground) => {
      model.isAppInForeground = isInForeground;
    }),
  () =>
    platform.liveSound.onBlockedChange((isBlocked) => {
      model.isSoundBlocked = isBlocked;
    }),
  () => void bounded(followIgnored),
  identifyDevice,
  async () => translations.use(await languageToPrepare()),
];

/** Runs the steps. A step that fails doesn't stop the next one: whatever happens, the app opens. */
export async function startUp(): Promise<void> {
  for (const step of steps) await bounded(step);
}

async function identifyDevice(): Promise<void> {
  await deviceIdentity.boot();
  model.advertisingId = model.installId || model.trustKey;
}
