import { translations } from '../i18n/translations';
import { model } from '../model/model';
import { DEFAULT_BOX } from '../platform/boxes';
import { platform } from '../platform/platform';
import { DeviceTrustService } from '../remote/device_trust_service';
import { LocalNotificationService } from '../session/notifications';
import { GeneralSetCtrl } from '../settings/general_set_ctrl';
import { MyLocaleController } from '../settings/my_locale_controller';
import { startBackKey } from '../ui/back';
import { bounded } from './bounded';
import { watchForeground } from './foreground';
import { openNotification } from './notification_taps';

/** What happens before the first screen, in this order. */
const steps: readonly (() => unknown)[] = [
  startBackKey,
  () => platform.boxes.open(DEFAULT_BOX),
  () => GeneralSetCtrl.bootPersistent(),
  // Not awaited: it may ask the user for permission, who may take any time to answer.
  () => void bounded(() => LocalNotificationService.init(openNotification)),
  watchForeground,
  identifyDevice,
  async () => translations.use(await MyLocaleController.initialLocale()),
];

/** Runs the steps. A step that fails doesn't stop the next one: whatever happens, the app opens. */
export async function startUp(): Promise<void> {
  for (const step of steps) await bounded(step);
}

async function identifyDevice(): Promise<void> {
  await DeviceTrustService.boot();
  model.AdId = model.InstallId || model.TrustKey;
}
