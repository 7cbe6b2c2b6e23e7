// The theme comes first: what a component says of itself counts more.
import './theme.css';
import './fonts.css';
import './opening/opening.css';
import { startTransition } from 'react';
import { createRoot } from 'react-dom/client';
import { usePlatform } from '../platform/platform';
import { webPlatform } from '../platform/web/web_platform';
import { firstListShown } from '../screens/directory/first_list';
import { languageChoice } from '../settings/language_choice';
import { showLanguageChooser } from '../ui/language_chooser';
import { navigation } from '../ui/navigation';
import { App } from './app';
import { bounded } from './bounded';
import { schedulePendingNavigation } from './notification_taps';
import { Opening } from './opening/opening';
import { startUp } from './start_up';

// Must precede whatever uses `platform`, such as the clock that times the opening.
usePlatform(webPlatform());
await startUp();

const opening = new Opening();
/**
 * Not awaited yet, so that the app renders behind the opening while its phases go on.
 */
const phases = opening.run();
// In small steps, so that the opening goes on meanwhile.
startTransition(() => createRoot(document.getElementById('root')!).render(<App />));
await phases;
if (await languageChoice.shouldPromptForLanguage()) await askForLanguage();
opening.close();
navigation.endOpening();
// Must follow the end of the opening, because taps stay pending as long as the current route is
// '/SplashScr'.
schedulePendingNavigation();

// The imports below wait for the first list, so that they don't compete with it for the network.
// If one fails, the app goes on without it.
await firstListShown();
void import('./spare_font.css').catch(() => {});
void import('../screens/entry/entry_dialog').catch(() => {});
if (import.meta.env.PROD) void navigator.serviceWorker?.register('/service_worker.js');

async function askForLanguage(): Promise<void> {
  const language = await showLanguageChooser({ canCancel: false });
  // Falls back to English if the chooser returns no language.
  await bounded(() => languageChoice.changeLanguage(language ?? 'en'));
}
