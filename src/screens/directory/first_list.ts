import { when } from 'mobx';
import { DirectoryController } from '../../directory/directory_controller';
import { sleep } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { navigation } from '../../ui/navigation';

/** What the first pictures get before anything else may use the line. */
const IMAGES_HEAD_START_MS = 1000;

/** Resolves when the first list of rooms is there: all that it doesn't need loads afterwards. */
export async function firstListShown(): Promise<void> {
  const { current } = DirectoryController;
  await when(() => !current.loading && navigation.currentRoute !== '/SplashScr');
  await sleep(platform.clock, IMAGES_HEAD_START_MS);
}
