// The theme comes first: what a component says of itself counts more.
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
  initialLanguage,
  languageToPrepare,
  notedLanguage,
  phoneLanguage,
} from '../settings/initial_language';
import { SplashScreen } from './splash/splash_screen';

// This much is there quickly on any network.
setPlatform(webPlatform());
void startApp();

/** The opening, the question for the rooms and the loading of all else go on side by side. */
async function startApp(): Promise<void> {
  const splash = new SplashScreen();
  directoryResponses.askEarly();
  const app = retryUntilDone(() => import('./start'), restartIfMissing);
  const cachedLanguage = notedLanguage();
  // Most likely the right ones, already on their way while a busy phone opens its boxes.
  loadTexts(cachedLanguage ?? phoneLanguage()).catch(() => {});
  const [splashLanguage = 'en', appLanguage = 'en'] = cachedLanguage
    ? [cachedLanguage, cachedLanguage]
    : await Promise.all([tryWithTimeout(initialLanguage), tryWithTimeout(languageToPrepare)]);
  const textsLoaded = retryUntilDone(() => loadTexts(appLanguage), restartIfMissing);
  const phases = splash.run(splashLanguage);
  await textsLoaded;
  await (await app).start(splash, phases, appLanguage);
}

/** `index.html` has it, for when not even this file comes. */
declare const beginAnew: () => Promise<never>;

function restartIfMissing(failure: unknown) {
  return failure instanceof MissingChunkError && beginAnew();
}
