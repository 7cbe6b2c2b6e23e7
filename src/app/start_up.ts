import { translations } from '../i18n/translations';
import { DEFAULT_BOX } from '../platform/boxes';
import { platform } from '../platform/platform';
import { GeneralSetCtrl } from '../settings/general_set_ctrl';
import { MyLocaleController } from '../settings/my_locale_controller';
import { startBackKey } from '../ui/back';
import { bounded } from './bounded';
import { watchForeground } from './foreground';

/** What happens before the first screen, in this order. */
const steps: readonly (() => unknown)[] = [
  startBackKey,
  () => platform.boxes.open(DEFAULT_BOX),
  () => GeneralSetCtrl.bootPersistent(),
  () => platform.messaging.initialize(),
  watchForeground,
  async () => translations.use(await MyLocaleController.initialLocale()),
];

/** Runs the steps. A step that fails doesn't stop the next one: whatever happens, the app opens. */
export async function startUp(): Promise<void> {
  for (const step of steps) await bounded(step);
}
