import { when } from 'mobx';
import { DirectoryController } from '../../directory/directory_controller';
import { sleep } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { navigation } from '../../ui/navigation';

/** How long the first rooms' images get the full bandwidth before anything else loads. */
const IMAGES_HEAD_START_MS = 1000;

/** Resolves once the first list of rooms is shown. Anything that the list doesn't need loads after that. */
export async function waitForFirstList(): Promise<void> {
  const { current } = DirectoryController;
  await when(() => !current.loading && navigation.currentRoute !== '/SplashScr');
  await sleep(platform.clock, IMAGES_HEAD_START_MS);
}
