// The theme comes first: what a component says of itself counts more.
import './theme.css';
import './fonts.css';
import './opening/opening.css';
import { startTransition } from 'react';
import { createRoot } from 'react-dom/client';
import { usePlatform } from '../platform/platform';
import { webPlatform } from '../platform/web/web_platform';
import { MyLocaleController } from '../settings/my_locale_controller';
import { showKestroLanguageChooser } from '../ui/language_chooser';
import { navigation } from '../ui/navigation';
import { bounded } from './bounded';
import { MyApp } from './my_app';
import { schedulePendingNavigation } from './notification_taps';
import { Opening } from './opening/opening';
import { startUp } from './start_up';

usePlatform(webPlatform());
await startUp();
const opening = new Opening();
const opened = opening.run();
// In small steps, so that the opening goes on meanwhile.
startTransition(() => createRoot(document.getElementById('root')!).render(<MyApp />));
await opened;
await askForLanguage();
opening.close();
navigation.endOpening();
schedulePendingNavigation();

if (import.meta.env.PROD) void navigator.serviceWorker?.register('/service_worker.js');

/** On the very first start. */
async function askForLanguage(): Promise<void> {
  if (!(await MyLocaleController.shouldPromptForLanguage())) return;
  const language = await showKestroLanguageChooser({ barrierDismissible: false });
  await bounded(() => MyLocaleController.changeLocale(language ?? 'en'));
}
