// The theme must come first, so that the styles of components override it.
import './theme.css';
import './fonts.css';
import './splash/splash_screen.css';
import { directoryResponses } from '../directory/directory_responses';
import { loadTexts } from '../i18n/texts';
import { setPlatform } from '../platform/platform';
import { MissingChunkError, retryUntilDone } from '../platform/retry';
import { tryWithTimeout } from '../platform/try_with_timeout';
import { webPlatform } from '../platform/web/web_platform';
import {
  cachedLanguage,
  initialLanguage,
  languageToPrepare,
  phoneLanguage,
} from '../settings/initial_language';
import { SplashScreen } from './splash/splash_screen';

// Keep this file and its imports small, so that they load quickly on any network.
setPlatform(webPlatform());
void startApp();

/** Shows the splash screen while the room directory and the rest of the app are loading. */
async function startApp(): Promise<void> {
  const splash = new SplashScreen();
  directoryResponses.prefetch();
  const app = retryUntilDone(() => import('./start'), restartIfMissing);
  const lastLanguage = cachedLanguage();
  // Starts loading the texts of the most likely language now, because a busy phone can take a long
  // time to open its storage.
  loadTexts(lastLanguage ?? phoneLanguage()).catch(() => {});
  const [splashLanguage = 'en', appLanguage = 'en'] = lastLanguage
    ? [lastLanguage, lastLanguage]
    : await Promise.all([tryWithTimeout(initialLanguage), tryWithTimeout(languageToPrepare)]);
  const textsLoaded = retryUntilDone(() => loadTexts(appLanguage), restartIfMissing);
  const phases = splash.run(splashLanguage);
  await textsLoaded;
  await (await app).start(splash, phases, appLanguage);
}

/** Defined in `index.html`, so that it works even if this file fails to load. */
declare const fetchFilesAndReload: () => Promise<never>;

function restartIfMissing(failure: unknown) {
  return failure instanceof MissingChunkError && fetchFilesAndReload();
}
